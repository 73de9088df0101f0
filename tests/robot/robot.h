// A player who never tires: drags, taps and pauses at random through the real touch of the board, and looks after each
// move whether the board still agrees with itself. A seed plays the same game again.
#pragma once
#include <map>
#include <string>
#include "board/board_events.h"
#include "engine/system/random.h"
#include "robot/hand.h"

// What is wrong with the board right now; empty when all is well. `at_rest`: nothing moves any more.
std::string WrongWith(const BoardController& board, bool at_rest);

class Robot : public Object {
public:
    Robot(BoardController& board, Hand& hand, int seed);

    // One move, and the frames until the player looks again. What went wrong, with the board before and after.
    std::string Play();
    int Merges() const { return merges_; }

private:
    using Census = std::map<int, int>;  // pieces by type
    Census Count() const;
    Census Stored() const;  // what pieces have still to hand out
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
    bool lifted_fog_ = false;  // its finger met the button of one, in this move
    Census expected_, stored_;
    std::vector<std::pair<PiecesMatched, Census>> matches_;  // of this move, with what they took
};
