// Parts of pictures that are drawn by code, such as beds, baskets, houses and chests. A recipe names the part and its
// parameters: {"p":"slab","r":52,"mat":"gold"}. The origin is the foot of the part. To add a part, write a function in
// the .cpp file where it belongs, and add the function to the table at the end of that file.
#pragma once
#include "sketch.h"

#include <nlohmann/json.hpp>

#include <map>

using Wishes = nlohmann::json;
using Part = void (*)(Sketch&, const Wishes&);

// Each function is in the .cpp file of its name, such as garden_parts.cpp.
const std::map<std::string, Part>& GardenParts();
const std::map<std::string, Part>& CraftParts();
const std::map<std::string, Part>& SmallParts();
const std::map<std::string, Part>& SceneryParts();
const std::map<std::string, Part>& Buildings();

// Throws an error if there is no such part. `zoom`: the scale of the whole picture, without the layer's own scale.
// Outlines keep their width at any scale.
void DrawPart(Sketch& sketch, const Wishes& layer, double zoom);

// Materials and shapes that many parts use.
Hue Material(const std::string& name);  // "wood", "gold" ... or "#RRGGBB".
Hue ColorOf(const Wishes& wishes, const char* key, const char* otherwise);
double NumberOf(const Wishes& wishes, const char* key, double otherwise);
struct Block {
    double i0, j0, i1, j1, z0, z1;  // In cells.
};
void DrawBlock(Sketch& sketch, const Block& block, const Hue& color);
void DrawSlab(Sketch& sketch, Point centre, double r, double h, const Hue& color);
// A ring that lies flat on a slab.
void DrawRing(Sketch& sketch, Point centre, double r, const Hue& color, double width, double alpha);
void DrawBlades(Sketch& sketch, Point foot, double size, const Hue& color);  // A tuft of grass.
void DrawHeap(Sketch& sketch, double r, double h, const Hue& color);         // A soft heap of hay, earth or ash.
void DrawPool(Sketch& sketch, double r);                                     // Round water with foam at the edge.
