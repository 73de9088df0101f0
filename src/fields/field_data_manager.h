// The ground of the island that is played: a tile for each cell, its settings, and the pieces of a new game.
#pragma once
#include "core/board_position.h"
#include "core/game_data.h"
#include "render/field_borders.h"

struct FieldSettings {
    std::string Name;  // the island's own, with which the names of its tiles, borders and backgrounds begin
    bool DailyQuestEnabled = false;
    bool EnergyEnabled = false;            // false: the energy of events is spent there
    std::vector<BoardPosition> StartArea;  // open from the start
    float CameraClampX = 0, CameraClampY = 0, CameraClampWidth = 0, CameraClampHeight = 0;  // where the camera may look
    int CameraStartPositionByX = 0, CameraStartPositionByY = 0;  // the cell it looks at first
    BorderAddons Addons;
    void Describe(Members& m);
};

class FieldDataManager : public Component<FieldDataManager, DataManager> {
public:
    void Reload() override;
    bool IsLoaded() const { return loaded_; }  // all of it: else there is no board to be built

    const FieldSettings& Settings() const { return settings_; }
    int LayoutW() const { return width_; }
    int LayoutH() const { return height_; }
    const std::vector<int>& LayoutData() const { return tiles_; }  // column by column
    int GetTileId(int x, int y) const;                             // -1 off the board
    const std::vector<BoardPosition>& HeightDifferenceCells() const { return height_difference_cells_; }

    // By type, in the order in which they are put there.
    const OrderedMap<int, std::vector<BoardPosition>>& BoardPieces() const { return board_pieces_; }

private:
    bool ReadSettings();
    bool ReadBoardPieces();
    bool ReadLayout();

    bool loaded_ = false;
    FieldSettings settings_;
    int width_ = 0, height_ = 0;
    std::vector<int> tiles_;
    std::vector<BoardPosition> height_difference_cells_;
    OrderedMap<int, std::vector<BoardPosition>> board_pieces_;
};
