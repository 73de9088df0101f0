// Tells quests about pieces that the player gets, and sends a piece seen for the first time to the codex.
// Nothing flies yet.
#pragma once
#include <string_view>
#include "board/lockers.h"

class Piece;

class PieceFlyerComponent : public Component<PieceFlyerComponent> {
public:
    BoardCell Locker;  // while anybody holds it, pieces come unannounced

    void UpdateQuestsAboutPieces(Piece& piece) {
        if (!Locker.IsLocked()) TellQuests(piece);
    }
    void FlyToCodex(Piece& piece, int x, int y, std::string_view target) {
        if (!Locker.IsLocked()) Fly(piece, x, y, target);
    }

protected:
    virtual void TellQuests(Piece&) {}
    virtual void Fly(Piece&, int /*x*/, int /*y*/, std::string_view /*target*/) {}
};
