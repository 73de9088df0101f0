#include "fields/field_data_manager.h"
#include "board/piece_type.h"
#include "core/content.h"
#include "engine/system/plain_text.h"
#include "engine/system/resources.h"
#include "fields/field_table.h"
#include "profile/field_names.h"
#include "profile/user_profile.h"
#include "render/board_tiles.h"

namespace {
struct FiledLayoutDef {
    int Width = 0, Height = 0, CameraStartPositionByX = 0, CameraStartPositionByY = 0;
    std::vector<BoardPosition> StartArea;
    std::vector<int> Data;

    void Describe(Members& m) {
        std::string data;
        m("Width", Width)("Height", Height)("Data", data)("StartArea", StartArea);
        m("CameraStartPositionByX", CameraStartPositionByX)("CameraStartPositionByY", CameraStartPositionByY);
        for (const auto text : Split(data, ',')) {
            const auto tile = ReadInt(text);
            if (!tile || !BoardTiles::GetDefs().contains(*tile)) return m.Fail("unknown tile: " + std::string(text));
            Data.push_back(*tile);
        }
        if (Width < 1 || Height < 1 || std::ssize(Data) != std::int64_t{Width} * Height)
            m.Fail("the number of tiles must be Width x Height");
    }
};
}  // namespace

std::string PlayedField(const GameDataManager& hub) {
    return std::string(hub.Profile ? hub.Profile->PlayedFieldName() : GameFieldNames::MAIN_FIELD_NAME);
}

void FieldSettings::Describe(Members& m) {
    m("Name", Name)("DailyQuestEnabled", DailyQuestEnabled)("EnergyEnabled", EnergyEnabled)("StartArea", StartArea);
    m("CameraClampX", CameraClampX)("CameraClampY", CameraClampY);
    m("CameraClampWidth", CameraClampWidth)("CameraClampHeight", CameraClampHeight);
    m("CameraStartPositionByX", CameraStartPositionByX)("CameraStartPositionByY", CameraStartPositionByY);
    m("LayoutAddons", Addons.names)("LayoutAddonsSeed", Addons.seed);
}

void FieldDataManager::Reload() { loaded_ = ReadSettings() && ReadBoardPieces() && ReadLayout(); }

// The settings are in the island's own bundle, such as "res_main".
bool FieldDataManager::ReadSettings() {
    const std::string name = PlayedField(*Hub()) + "_fieldSettings.data";
    const auto content = ContentService::Current();
    const auto file = content ? content->FileOf(name) : std::nullopt;
    auto settings = JsonStringDataMapper(file ? Resources::Read(*file).value_or("") : "").LoadData<FieldSettings>();
    if (settings) settings_ = *std::move(settings);
    else LogBook::Error(name + ": " + settings.error());
    return settings.has_value();
}

bool FieldDataManager::ReadBoardPieces() {
    board_pieces_.clear();
    OrderedMap<std::string, std::vector<BoardPosition>> pieces;
    if (!ReadFieldTable(*Hub(), "field", pieces)) return false;
    for (auto& [name, cells] : pieces)
        if (const int type = PieceType::Parse(name); type != PieceType::None) board_pieces_.emplace(type, cells);
    return true;
}

bool FieldDataManager::ReadLayout() {
    FiledLayoutDef layout;
    if (!ReadFieldTable(*Hub(), "layout", layout)) return false;
    settings_.CameraStartPositionByX = layout.CameraStartPositionByX;
    settings_.CameraStartPositionByY = layout.CameraStartPositionByY;
    settings_.StartArea = std::move(layout.StartArea);
    width_ = layout.Width;
    height_ = layout.Height;
    tiles_ = std::move(layout.Data);
    height_difference_cells_.clear();
    for (const auto& cell : BoardPosition::GetRect(BoardPosition::Zero, width_, height_))
        if (BoardTiles::GetDefs().at(GetTileId(cell.X, cell.Y)).IsHeightDifference)
            height_difference_cells_.push_back(cell);
    return true;
}

int FieldDataManager::GetTileId(int x, int y) const {
    return BoardPosition{x, y, 0}.IsValidFor(width_, height_) ? tiles_[static_cast<std::size_t>(x * height_ + y)] : -1;
}
