// The ground of the current field: a tile for each cell, the pieces of a new game, where the camera looks at first, and
// what still lies under fog.
#pragma once
#include "board/board_position.h"
#include "core/data_mapper.h"
#include "core/game_data.h"

struct FieldLayout {
    int Width = 0, Height = 0;
    int CameraStartPositionByX = 0, CameraStartPositionByY = 0;
    std::vector<BoardPosition> StartArea;  // open from the start
    std::vector<int> Tiles;                // column by column; the height is the stride
    void Describe(Members& m);
};

class FieldDataManager : public Component<FieldDataManager, DataManager> {
public:
    void Reload() override;
    const std::string& Name() const { return name_; }
    const FieldLayout& Layout() const { return layout_; }
    int GetTileId(int x, int y) const;  // -1 off the board
    const OrderedMap<int, std::vector<BoardPosition>>& BoardPieces() const { return pieces_; }  // of a new game, by type
    const std::vector<BoardPosition>& Fogged() const { return fogged_; }

private:
    std::string name_;
    FieldLayout layout_;
    OrderedMap<int, std::vector<BoardPosition>> pieces_;
    std::vector<BoardPosition> fogged_;
};
