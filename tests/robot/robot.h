// Plays at random: drags, taps and pauses. After each move, checks that the board is consistent, and that no pieces
// have disappeared or come from nowhere. The same seed plays the same game again.
#pragma once
#include <map>
#include <string>
#include "board/board_events.h"
#include "engine/system/random.h"
#include "robot/hand.h"

// Returns what is inconsistent on the board; empty if nothing is. `at_rest`: no animation is running, so each piece
// must be in its cell.
std::string WrongWith(const BoardController& board, bool at_rest);

class Robot : public Object {
public:
    Robot(BoardController& board, Hand& hand, int seed);

    // Makes one move, then runs some frames. Returns all faults, with the board before and after the move; empty if
    // there are none.
    std::string Play();
    int Merges() const { return merges_; }

private:
    using Census = std::map<int, int>;  // Number of pieces by type.
    Census Count() const;
    Census Stored() const;  // Rewards that are in the stores of pieces.
    void OnMatch(const PiecesMatched& match);
    std::string Move();
    BoardPosition SomePiece();
    BoardPosition SomeTarget(BoardPosition from);
    std::string CheckCensus();
    std::string CheckPortraits(Census& given) const;

    Handle<BoardController> board_;
    Handle<Hand> hand_;
    Random random_;
    int merges_ = 0;
    bool lifted_fog_ = false;  // True if this move has cleared a fog.
    Census expected_, stored_;
    std::vector<std::pair<PiecesMatched, Census>> matches_;  // Merges of this move, and the pieces that they used.
};
