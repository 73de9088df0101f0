// Finds the merge field: like pieces that touch each other, edge to edge.
#pragma once
#include <functional>
#include <typeindex>
#include <vector>
#include "core/board_position.h"
#include "core/entity.h"

class BoardLogicComponent;

class FieldFinderComponent : public Component<FieldFinderComponent> {
public:
    // The field around a piece, added to `field`: the cells that are there already belong to it, but lead nowhere.
    // Answers the type of the piece; -1 when the cell is locked, empty or holds what can't merge.
    int Find(BoardPosition point, Cells& field, bool ignoreLock = false) const;
    // Cells that only a drop under way has locked belong to a field as well: an action of one of these classes.
    void FindField(int type, BoardPosition point, Cells& field, bool ignoreLock = false) const;
    std::vector<std::type_index> Drops;
    std::vector<std::type_index> Landings;  // drops, too: they lock cells only until all has landed there
    bool IsFlownTo(BoardPosition point) const;
    Cells Together;  // whoever stands on these touches each other, too: a lesson takes any drag between them
    bool PieceIsCorrect(int type, BoardPosition point) const;  // matchable, and of this type

    // All cells of the pieces' layer that pass, column by column.
    Cells FindWhere(const std::function<bool(BoardPosition, const BoardLogicComponent&)>& predicate,
                    bool checkLock = true) const;

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    Handle<BoardLogicComponent> context_;
};
