// Wonders and their plinths. A "house" is any piece of a wonder's chain, whatever it looks like; a "top house" is the
// last piece before the wonder.
//
// A plinth takes four top houses, then a builder can build the wonder. Later, the player can drop any house on the
// wonder to raise its level. A tap sends a top house to its plinth or wonder. A wonder of the highest level takes only
// top houses, which have no other use, and only if the player drops them on it.
#pragma once
#include "board/piece.h"
#include "pieces/piece_builders.h"

struct HelpMonument {  // Content of the window that explains how to build a wonder.
    static constexpr auto kWindow = "HelpMonumentWindow";
    int Monument = -1;
    // True if the plinth is still in an air ship. When the window closes, an arrow points at the ship.
    bool IsHintAirship = false;
};

// Content of the window with a wonder's level, the gifts of the next level, and the time until the next step of work.
struct UpgradeMonument {
    static constexpr auto kWindow = "UpgradeMonumentWindow";
    Handle<Piece> Monument;
};

namespace Wonders {
// Seconds until a house has arrived at its plinth or wonder.
constexpr double kFlight = 0.6;
// In Takes() and IsFull(), `wonder` can also be a plinth.
bool Takes(const Piece& wonder, const Piece& house);
bool IsFull(const Piece& wonder);  // True at the highest level.
int HouseOf(const Piece& plinth);  // Type of the houses that the plinth needs.
Handle<Piece> FindWonderOf(const Piece& house);
// Where a tap sends the house: to the plinth, or to the wonder if there is no plinth.
Handle<Piece> FindGoalOf(const Piece& house);
// Any piece of this type that the player can reach. Null if there is none.
Handle<Piece> FindReachable(const BoardController& board, int type);
}  // namespace Wonders

void AddWonders(PieceBuilders& builders);
