// Our own parts of pictures: beds, baskets, slabs, houses, chests. A part is drawn from a few wishes of its recipe
// ({"p":"slab","r":52,"mat":"gold"}); each stands with its foot on the origin. To add one, write a function in
// the file where it belongs and name it in the table at the file's end.
#pragma once
#include "sketch.h"

#include <nlohmann/json.hpp>

#include <map>

using Wishes = nlohmann::json;
using Part = void (*)(Sketch&, const Wishes&);

const std::map<std::string, Part>& GardenParts();  // garden_parts.cpp, and so on
const std::map<std::string, Part>& CraftParts();
const std::map<std::string, Part>& SmallParts();
const std::map<std::string, Part>& SceneryParts();
const std::map<std::string, Part>& Buildings();

// Throws when there is no such part. `zoom` is how much all is scaled besides the layer's own scale: ink stays as
// thick.
void DrawPart(Sketch& sketch, const Wishes& layer, double zoom);

// What parts are made of.
Hue Material(const std::string& name);  // "wood", "gold" or "#RRGGBB"
Hue ColorOf(const Wishes& wishes, const char* key, const char* otherwise);
double NumberOf(const Wishes& wishes, const char* key, double otherwise);
struct Block {
    double i0, j0, i1, j1, z0, z1;  // in cells
};
void DrawBlock(Sketch& sketch, const Block& block, const Hue& color);
void DrawSlab(Sketch& sketch, Point centre, double r, double h, const Hue& color);
void DrawRing(Sketch& sketch, Point centre, double r, const Hue& color, double width, double alpha);  // on a slab
void DrawBlades(Sketch& sketch, Point foot, double size, const Hue& color);                           // of grass
void DrawHeap(Sketch& sketch, double r, double h, const Hue& color);  // a soft pile of hay, earth, ash
void DrawPool(Sketch& sketch, double r);                              // round water with foam
