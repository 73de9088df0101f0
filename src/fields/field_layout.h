// The ground of a field: a tile for each cell, and where the camera looks at first.
#pragma once
#include "core/data_mapper.h"

struct FieldLayout {
    int Width = 0, Height = 0;
    int CameraStartPositionByX = 0, CameraStartPositionByY = 0;
    std::vector<int> Tiles;  // column by column

    static Loaded<FieldLayout> Load(const std::string& field);
    void Describe(Members& m);
};
