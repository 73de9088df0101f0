// Design data of the played island: its settings, a tile for each cell, and the pieces of a new game.
#pragma once
#include "core/board_position.h"
#include "core/game_data.h"
#include "render/field_borders.h"

struct FieldSettings {
    // One of GameFieldNames. The names of the island's tile, border and background pictures begin with it.
    std::string Name;
    bool DailyQuestEnabled = false;
    bool EnergyEnabled = false;            // False: the island uses event energy.
    std::vector<BoardPosition> StartArea;  // Cells that are open from the start.
    // Limits of the view, in world units.
    float CameraClampX = 0, CameraClampY = 0, CameraClampWidth = 0, CameraClampHeight = 0;
    int CameraStartPositionByX = 0, CameraStartPositionByY = 0;  // The first view is centred on this cell.
    BorderAddons Addons;
    void Describe(Members& m);
};

class FieldDataManager : public Component<FieldDataManager, DataManager> {
public:
    void Reload() override;
    // False if a table is missing or invalid. The game can't start then.
    bool IsLoaded() const { return loaded_; }

    const FieldSettings& Settings() const { return settings_; }
    int LayoutW() const { return width_; }
    int LayoutH() const { return height_; }
    const std::vector<int>& LayoutData() const { return tiles_; }  // Tile ids, column by column.
    int GetTileId(int x, int y) const;                             // -1 if off the board.
    // Water, and steps between two levels of the ground. The outlines of fogs end there.
    const std::vector<BoardPosition>& HeightDifferenceCells() const { return height_difference_cells_; }

    // The pieces of a new game: the cells of each piece type. The pieces are added in this order.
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
