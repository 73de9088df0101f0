// Carries out a drop: the piece moves, merges, swaps places, pushes another piece to a free cell, or returns to its own
// cell. The cells involved are locked until the animation ends. A drop on cells where pieces are still landing waits
// its turn, but only for a few seconds: the game can't be saved meanwhile.
#pragma once
#include <optional>
#include "board/board_actions.h"
#include "board/board_events.h"
#include "board/piece.h"
#include "core/board_position.h"
#include "render/board_animation.h"

class DragAndCheckMatchAction : public IBoardAction {
public:
    DragAndCheckMatchAction(BoardPosition from, BoardPosition to, bool joins_neighbours)
        : From(from), To(to), JoinsNeighbours(joins_neighbours) {}
    BoardPosition From, To;
    bool JoinsNeighbours;  // True: merges with the pieces beside `To`, although that cell is free.

    bool PerformAction(BoardController& board) override;  // False if the drop was refused.

private:
    bool MustWait(const Piece& dragged) const;  // True if pieces are still landing in the cells involved.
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

    Cells targets_, sources_;               // The cells that the piece would cover, and covers now.
    Cells reserved_;                        // Locked for this drop while it waits.
    Handle<Piece> dropped_;                 // The dropped piece. After a wait, `From` may hold another one.
    std::optional<double> first_tried_at_;  // Clock time. Empty before the first attempt.
};
