// The ground of each field, painted from art/fields.json: tiles and their outlines for the field's mesh and, where the
// file names a map of the land, its sea, coast and small scenery. Those know their places: their foot is the field's
// first corner, so the templates FIELD_FieldBackground and FIELD_BackgroundWater, written as well, need no positions.
#pragma once
#include "book.h"
#include "studio.h"

#include <map>

struct Ground {
    std::vector<Item> items;
    std::map<std::string, std::vector<Place>> scenery;  // where else pictures of art/board stand, by their name
};

Ground PaintGround(const std::string& art, const std::string& resources, Shelf& shelf);
