// Announces pieces within the player's reach: to quests, and to the Book of Things.
#pragma once
#include <string_view>
#include "board/lockers.h"
#include "core/board_position.h"
#include "engine/base/signal.h"

class Piece;

class PieceFlyerComponent : public Component<PieceFlyerComponent> {
public:
    Lockers Locker;  // while anybody holds it, pieces come unannounced

    void UpdateQuestsAboutPieces(Piece& piece);
    void FlyToCodex(Piece& piece, int x, int y, std::string_view target);

    Signal<Piece&> OnReachedForQuests;
    Signal<Piece&, BoardPosition, std::string_view> OnReached;  // where it stands, and the panel to fly to
};
