#include "fields/field_data_manager.h"
#include "engine/system/plain_text.h"
#include "fields/field_names.h"
#include "pieces/piece_type.h"
#include "profile/user_profile.h"

namespace {
template <class T>
void Load(const std::string& table, T& data) {
    if (auto loaded = HybridConfigDataMapper("configs/" + table + ".data").LoadData<T>()) data = *std::move(loaded);
    else LogBook::Error(loaded.error());
}
}  // namespace

void FieldLayout::Describe(Members& m) {
    std::string data;
    m("Width", Width)("Height", Height)("Data", data)("StartArea", StartArea);
    m("CameraStartPositionByX", CameraStartPositionByX)("CameraStartPositionByY", CameraStartPositionByY);
    if (!m.Reading()) return;
    for (const auto tile : Split(data, ',', Empty::Drop)) Tiles.push_back(ReadInt(tile).value_or(-1));
    if (Width < 1 || Height < 1 || static_cast<int>(Tiles.size()) != Width * Height)
        m.Fail("there is not one tile for each cell");
}

void FieldDataManager::Reload() {
    const auto profile = Hub()->Profile;
    name_ = profile && !profile->CurrentFieldName().empty() ? profile->CurrentFieldName() : GameFieldNames::MAIN_FIELD_NAME;
    Load(name_ + "_layout", layout_);
    // Until fogs can be opened, the main island is a playground: its first areas are open.
    const std::string start = name_ == GameFieldNames::MAIN_FIELD_NAME ? "playground" : name_;
    Load(start + "_fogged", fogged_);
    OrderedMap<std::string, std::vector<BoardPosition>> pieces;
    Load(start + "_field", pieces);
    pieces_.clear();
    for (auto& [name, cells] : pieces) {
        const int type = PieceType::Parse(name);
        if (type != PieceType::None) pieces_.emplace(type, std::move(cells));
        else LogBook::Warning("the field " + name_ + " starts with an unknown piece: " + name);
    }
}

int FieldDataManager::GetTileId(int x, int y) const {
    const bool inside = x >= 0 && y >= 0 && x < layout_.Width && y < layout_.Height;
    return inside ? layout_.Tiles[static_cast<std::size_t>(x * layout_.Height + y)] : -1;
}
