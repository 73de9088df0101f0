// Finds what the finger points at: which view it touches, and in which cell a dragged piece would land.
//
// A dragged piece is shown above the fingertip, so the two may be over different cells. The cell under the dragged
// piece is tried first: can the piece merge or be used there? If not, the piece under the fingertip is tried. If that
// has no use for a drop either, but is of the same type, the dragged piece lands beside it.
#pragma once
#include <optional>
#include "board/piece.h"
#include "core/board_position.h"

class BoardElementView;
class CameraManipulator;
class DraggablePieceComponent;
class ITouchableBoardObjectLogic;

class Aim {
public:
    Aim() = default;
    Aim(BoardController& board, const Handle<CameraManipulator>& camera);

    static Piece* PieceOf(const BoardElementView* view);  // Null if the view shows no piece that is still on the board.
    // Returns the component that handles touches of a view that isn't a piece, such as an air ship. Null for pieces.
    Handle<ITouchableBoardObjectLogic> LogicOf(BoardElementView& view) const;
    BoardPosition CellAt(Vec2 world) const;  // Always on the piece layer.

    // The frontmost view under the finger. Null if there is none.
    Handle<BoardElementView> Frontmost(bool onlyPieces = false) const;
    // True if a tap on this point of the piece's picture reaches the piece, and not another one in front of it. `part`:
    // fractions of the picture's width and height, from the lower left.
    bool IsInFront(const Piece& piece, Vec2 part = {0.5F, 0.5F}) const;
    // Returns the mine or tree behind a plinth if the tap should go there instead: a tap on the plinth `front` would
    // only open an explanation, and the other piece is visible close to the point `at`. Null in all other cases.
    static Handle<BoardElementView> WorkplaceBehind(const BoardElementView* front, Vec2 at);
    // The tree or bed whose progress bar is at this point, if other pieces hide nearly all of its picture: the player
    // can only tap the bar. Null if there is none.
    Handle<BoardElementView> HiddenWorkplace(const BoardElementView* front, Vec2 at) const;
    // Returns the cell of the piece under the finger if that piece can't react yet, because a drop or merge still moves
    // it, or because it still throws out other pieces.
    // Returns empty if there is no such piece, or if the view `touched` is in front of it.
    std::optional<BoardPosition> MovingCell(Vec2 at, const BoardElementView* touched) const;
    struct Target {
        BoardPosition cell;
        bool joins_neighbours = false;  // The cell is free, and the piece merges with those beside it.
    };
    // Where `dragged` would land if released now. `point`: the position of the piece, not of the fingertip.
    Target TargetOf(const Piece& dragged, Vec2 point) const;

private:
    const Piece* MeantBy(const BoardElementView* view) const;
    Handle<BoardElementView> FrontmostOf(const std::vector<Handle<BoardElementView>>& views, bool onlyPieces) const;
    int RankOf(BoardPosition cell) const;  // A higher rank is further in front.
    Target WithLike(const DraggablePieceComponent& dragged, BoardPosition like, BoardPosition cell) const;

    Handle<BoardController> board_;
    Handle<CameraManipulator> camera_;
};
