// Paints the ground of each field, in the colours of art/fields.json: the tiles of the field's mesh with their
// outlines. If the file names a map of the field, also paints the sea, the coast and small scenery. Those pictures
// contain their positions on the field, so the templates FIELD_FieldBackground and FIELD_BackgroundWater, which are
// written as well, only have to list them.
#pragma once
#include "book.h"
#include "studio.h"

#include <map>

struct Ground {
    std::vector<Item> items;
    // Where pictures of art/board stand on the field as scenery, by the picture's name.
    std::map<std::string, std::vector<Place>> scenery;
};

Ground PaintGround(const std::string& art, const std::string& resources, Shelf& shelf);
