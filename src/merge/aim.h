// What a finger on the board means: which view it picks up or taps, and where a piece that it drags would land. Who
// drags picture onto picture means the piece under the fingertip, when that one would merge with it or take it, and the
// cell behind, over which the dragged one hangs, would not. Beside its like it lands where she can see it.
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

    static Piece* PieceOf(const BoardElementView* view);  // that it shows; none once that has left the board
    Handle<ITouchableBoardObjectLogic> LogicOf(BoardElementView& view) const;  // none for pieces
    BoardPosition CellAt(Vec2 world) const;                                    // on the piece layer

    Handle<BoardElementView> Frontmost(bool onlyPieces = false) const;  // under the finger
    // A tap on that part of its picture means it; on the middle, unless another is named.
    bool IsInFront(const Piece& piece, Vec2 part = {0.5F, 0.5F}) const;
    // The mine or tree behind a plinth that is seen right beside that point, while the plinth only explains itself.
    static Handle<BoardElementView> WorkplaceBehind(const BoardElementView* front, Vec2 at);
    // The stump or bed whose small bar hangs there, while others hide its picture: nothing else of it can be tapped.
    Handle<BoardElementView> HiddenWorkplace(const BoardElementView* front, Vec2 at) const;
    // Where the piece under the finger still moves or hands out others, unless what stands before it can be touched.
    std::optional<BoardPosition> MovingCell(Vec2 at, const BoardElementView* touched) const;
    struct Target {
        BoardPosition cell;
        bool joins = false;  // from there it merges with those beside it
    };
    Target TargetOf(const Piece& dragged, Vec2 point) const;  // where it would be dropped now

private:
    const Piece* MeantBy(const BoardElementView* view) const;
    Handle<BoardElementView> FrontmostOf(const std::vector<Handle<BoardElementView>>& views, bool onlyPieces) const;
    int RankOf(BoardPosition cell) const;  // higher ones stand in front
    Target WithLike(const DraggablePieceComponent& dragged, BoardPosition like, BoardPosition cell) const;

    Handle<BoardController> board_;
    Handle<CameraManipulator> camera_;
};
