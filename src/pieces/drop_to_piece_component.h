// Gives a piece a special use when the player drops it onto another one, instead of a move or a merge. For example, the
// top piece of a chain is added to its wonder.
#pragma once
#include <functional>
#include "board/piece.h"

class DropToPieceComponent : public Component<DropToPieceComponent, ECSEntity> {
public:
    using Drop = std::function<void(Piece& dropToPiece, BoardPosition to, BoardPosition from)>;
    using Test = std::function<bool(Piece& dropToPiece, BoardPosition to, BoardPosition from)>;
    Drop OnDropAction;
    Test IsCanDropToPredicate;  // Empty: always true.
    // Most pictures extend above the cells of their piece. Returns true if the player can also drop the piece on that
    // part of the picture of `there`. Empty: always true.
    std::function<bool(const Piece& there)> TakesDropOnPicture;

    virtual bool IsCanDropTo(Piece& there, BoardPosition to, BoardPosition from) {
        return !IsCanDropToPredicate || IsCanDropToPredicate(there, to, from);
    }
    virtual bool DropTo(Piece& there, BoardPosition to, BoardPosition from) {  // True if the drop has been handled.
        if (!IsCanDropTo(there, to, from)) return false;
        if (OnDropAction) OnDropAction(there, to, from);
        return true;
    }
};
