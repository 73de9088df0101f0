// Our own parts of pictures: beds, baskets, slabs, houses, chests. A part is drawn from a few wishes of its recipe
// ({"p":"slab","r":52,"mat":"gold"}); each stands with its foot on the origin. To add one, write a function in
// parts.cpp or buildings.cpp and name it in the table at that file's end.
#pragma once
#include "sketch.h"

#include <nlohmann/json.hpp>

#include <map>

using Wishes = nlohmann::json;
using Part = void (*)(Sketch&, const Wishes&);

const std::map<std::string, Part>& SmallParts();  // parts.cpp
const std::map<std::string, Part>& Buildings();   // buildings.cpp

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
