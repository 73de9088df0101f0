#include "fields/field_layout.h"
#include "engine/system/plain_text.h"

Loaded<FieldLayout> FieldLayout::Load(const std::string& field) {
    return HybridConfigDataMapper("configs/" + field + "_layout.data").LoadData<FieldLayout>();
}

void FieldLayout::Describe(Members& m) {
    std::string data;
    m("Width", Width)("Height", Height)("Data", data);
    m("CameraStartPositionByX", CameraStartPositionByX)("CameraStartPositionByY", CameraStartPositionByY);
    if (!m.Reading()) return;
    for (const auto& tile : Split(data, ',', Empty::Drop)) Tiles.push_back(ReadInt(tile).value_or(-1));
    if (Width < 1 || Height < 1 || static_cast<int>(Tiles.size()) != Width * Height)
        m.Fail("there is not one tile for each cell");
}
