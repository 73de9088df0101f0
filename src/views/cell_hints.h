// Where a large building could be laid over its parts: lit while one of them, or the orb, is in the player's hand.
// Most of its parts lie there already, nothing else that counts is in the way, and no two places share a cell.
#pragma once
#include "core/board_position.h"
#include "core/entity.h"

class BoardElementView;
class BoardLogicComponent;

class CellHintsComponent : public Component<CellHintsComponent> {  // of the board logic
public:
    void OnDragStart(BoardPosition from, int part);
    bool OnDragStartBoost(BoardPosition from);  // whether there is such a place for any building she knows parts of
    void OnDragEnd();
    const std::vector<BoardPosition>& Cells() const { return cells_; }   // that are lit
    static Handle<CellHintsComponent> Of(const BoardElementView& view);  // of the board that it stands on, or none

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void Light(BoardPosition from, int part, bool only_full);
    Handle<BoardLogicComponent> context_;
    std::vector<BoardPosition> cells_;
    std::vector<Handle<BoardElementView>> lights_;
};

// On pieces that no such place may cover.
class IgnoreCellHintComponent : public Component<IgnoreCellHintComponent> {};
