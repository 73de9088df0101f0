// Wonders and their plinths. A plinth takes the finest houses of its chain; with the last of them it can be built on.
// The wonder grows with whatever of its chain is dropped on it. The finest houses go there by a tap, too; once it is
// full it still takes those, which nothing else wants, but only by a drop.
#pragma once
#include "board/piece.h"
#include "pieces/piece_builders.h"

struct HelpMonument {  // tells how a wonder is built
    static constexpr auto kWindow = "HelpMonumentWindow";
    int Monument = -1;
    bool IsHintAirship = false;  // its plinth waits in an air ship, which is shown afterwards
};

struct UpgradeMonument {  // how far one has come, what it will give then, and how long it rests
    static constexpr auto kWindow = "UpgradeMonumentWindow";
    Handle<Piece> Monument;
};

namespace Wonders {
constexpr double kFlight = 0.6;                       // seconds until what is fed has arrived
bool Takes(const Piece& wonder, const Piece& house);  // or a plinth does
bool IsFull(const Piece& wonder);                     // or a plinth: it grows no more
int HouseOf(const Piece& plinth);                     // what it is made of, by type
Handle<Piece> FindWonderOf(const Piece& house);
Handle<Piece> FindGoalOf(const Piece& house);  // where a tap sends it: to the plinth, or else to the wonder
Handle<Piece> FindReachable(const BoardController& board, int type);  // any of them, with a path to it
}  // namespace Wonders

void AddWonders(PieceBuilders& builders);
