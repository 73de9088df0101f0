// Lets a dragged piece do something else than move or merge when it is dropped onto another: a crown on its monument.
#pragma once
#include <functional>
#include "board/piece.h"

class DropToPieceComponent : public Component<DropToPieceComponent, ECSEntity> {
public:
    using Drop = std::function<void(Piece& dropToPiece, BoardPosition to, BoardPosition from)>;
    using Test = std::function<bool(Piece& dropToPiece, BoardPosition to, BoardPosition from)>;
    Drop OnDropAction;
    Test IsCanDropToPredicate;                                 // none: always
    std::function<bool(const Piece& there)> IsTakenByPicture;  // also above its cells, where it is seen. None: always

    virtual bool IsCanDropTo(Piece& there, BoardPosition to, BoardPosition from) {
        return !IsCanDropToPredicate || IsCanDropToPredicate(there, to, from);
    }
    virtual bool DropTo(Piece& there, BoardPosition to, BoardPosition from) {  // whether the drop is done with
        if (!IsCanDropTo(there, to, from)) return false;
        if (OnDropAction) OnDropAction(there, to, from);
        return true;
    }
};
