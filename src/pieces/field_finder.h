// Finds merge fields: pieces of the same type that touch each other, edge to edge.
#pragma once
#include <functional>
#include <typeindex>
#include <vector>
#include "core/board_position.h"
#include "core/entity.h"

class BoardLogicComponent;

class FieldFinderComponent : public Component<FieldFinderComponent> {
public:
    // Adds the merge field around `point` to `field`. Cells that are already in `field` stay part of it, but the search
    // doesn't go through them. Returns the type of the piece at `point`; -1 if the cell is locked or empty, or if the
    // piece is locked for merges.
    int Find(BoardPosition point, Cells& field, bool ignoreLock = false) const;
    // As Find(), but for a given type: the piece at `point` itself may be of another type.
    void FindField(int type, BoardPosition point, Cells& field, bool ignoreLock = false) const;
    // Classes of the actions that drop pieces. Cells that are locked only by these actions can still belong to a merge
    // field.
    std::vector<std::type_index> Drops;
    // Classes of the actions that lock a cell only until a piece has landed in it. The player can already drop another
    // piece onto such a cell.
    std::vector<std::type_index> Landings;
    // True if the cell is locked only until a piece has landed in it.
    bool IsLandingAt(BoardPosition point) const;
    // Cells that count as neighbours of each other. The tutorial sets them, so that any drag between them can merge.
    Cells ExtraNeighbours;
    // True if the piece at `point` is of this type and isn't locked for merges. Also true for pieces without a
    // MatchablePieceComponent.
    bool PieceIsCorrect(int type, BoardPosition point) const;

    // The cells of the piece layer for which `predicate` returns true, column by column. `checkLock`: leave out locked
    // cells.
    Cells FindWhere(const std::function<bool(BoardPosition, const BoardLogicComponent&)>& predicate,
                    bool checkLock = true) const;

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    Handle<BoardLogicComponent> context_;
};
