// Highlights cells where a large building could be merged from its parts, while the player drags a part or a wishing
// orb. Each of these places contains at least one other part. If places overlap, only the one with more parts is
// highlighted. The current merge table has no such building (see PieceMatchDef::Pattern), so nothing is highlighted at
// present.
#pragma once
#include "core/board_position.h"
#include "core/entity.h"

class BoardElementView;
class BoardLogicComponent;

class CellHintsComponent : public Component<CellHintsComponent> {  // A component of the board logic.
public:
    void OnDragStart(BoardPosition from, int part);
    // Highlights places where only the wishing orb is missing. Returns true if there are any.
    bool OnDragStartBoost(BoardPosition from);
    void OnDragEnd();
    const std::vector<BoardPosition>& Cells() const { return cells_; }  // The highlighted cells.
    // The component of the board that shows `view`. Null if `view` isn't on a board.
    static Handle<CellHintsComponent> Of(const BoardElementView& view);

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void Light(BoardPosition from, int part, bool only_full);
    Handle<BoardLogicComponent> context_;
    std::vector<BoardPosition> cells_;
    std::vector<Handle<BoardElementView>> lights_;
};

// Marks a piece that can't make room for a building: places that contain this piece aren't highlighted.
class IgnoreCellHintComponent : public Component<IgnoreCellHintComponent> {};
