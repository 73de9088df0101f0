// Notifies quests and the Book of Things of pieces that the player can reach.
#pragma once
#include <string_view>
#include "board/lockers.h"
#include "core/board_position.h"
#include "engine/base/signal.h"

class Piece;

class PieceFlyerComponent : public Component<PieceFlyerComponent> {
public:
    Lockers Locker;  // While locked, neither signal is raised.

    void UpdateQuestsAboutPieces(Piece& piece);
    void FlyToCodex(Piece& piece, int x, int y, std::string_view target);

    Signal<Piece&> OnReachedForQuests;
    // The piece, its cell, and the name of the panel to which its picture flies.
    Signal<Piece&, BoardPosition, std::string_view> OnReached;
};
