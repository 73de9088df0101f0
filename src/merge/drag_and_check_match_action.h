// What a finished drag does: moves the piece, swaps it, makes room for it, merges it, or brings it back.
// The cells involved stay locked until all stands where it belongs. A drop that comes earlier waits for that, in the
// order in which they came, though not for long: nothing is saved meanwhile.
#pragma once
#include <optional>
#include "board/board_actions.h"
#include "board/board_events.h"
#include "board/piece.h"
#include "core/board_position.h"
#include "render/board_animation.h"

class DragAndCheckMatchAction : public IBoardAction {
public:
    DragAndCheckMatchAction(BoardPosition from, BoardPosition to, bool joins) : From(from), To(to), Joins(joins) {}
    BoardPosition From, To;
    bool Joins;  // it merges from a free cell, too, with those beside it

    bool PerformAction(BoardController& board) override;  // false: the drop was refused

private:
    bool IsEarly(const Piece& dragged) const;  // it, or what lies where it goes, doesn't stand yet
    bool Wait(BoardController& board, const Piece& dragged);
    void Reset(BoardController& board);
    void DropOnPiece(BoardController& board, Piece& dragged, Piece& there);
    bool Merge(BoardController& board);
    void MakeRoom(BoardController& board, Piece& dragged, Piece& there);
    void MoveMulticellular(BoardController& board, Piece& piece);
    void SwapMulticellular(BoardController& board, Piece& piece);
    void Show(BoardController& board, std::shared_ptr<BoardAnimation> animation, Cells locked,
              std::vector<std::shared_ptr<Piece>> swapped = {});
    static void Warn(BoardController& board, WrongMerge::Hint hint, Piece* about);

    Cells targets_, sources_;     // the cells that the piece would cover, and covers
    Cells kept_;                  // from other hands, while it waits
    Handle<Piece> dropped_;       // another one may stand there by now
    std::optional<double> came_;  // when
};
