// Helpers for animations that move the views of pieces. Times are in seconds.
#pragma once
#include <memory>
#include <vector>
#include "core/board_position.h"
#include "engine/scene/tween.h"

class BoardElementView;
class BoardRenderer;
class Piece;
class PieceBoardElementView;

namespace PieceMoves {
Vec3 PlaceOf(const BoardRenderer& board, BoardPosition at);  // Position of a view in this cell.
Vec3 MiddleOf(const Piece& piece);                           // The middle of all cells of the piece.
int WidthOf(const Piece& piece);                             // In cells.

// Draws the view in front of all pieces, until the callback of Land() runs.
void SortOnTop(const BoardRenderer& board, BoardElementView& view);
// Returns a callback that puts the view in its place and restores its z-order, unless the view has left the cell.
Hook Land(BoardRenderer& board, const Handle<BoardElementView>& view, BoardPosition at);

// Hides or shows the panels above the pieces. Hide them while the views of the pieces are moving.
void ToggleView(bool state, const std::vector<std::shared_ptr<Piece>>& pieces);

// Scales a view. A large piece is scaled around the middle of its cells.
Part ScaleViewTo(BoardElementView& view, double scale, double seconds);
void ScaleView(BoardElementView& view, double scale);  // At once, without an animation.
// Scales a view that has grown too large back to normal, then restores its z-order. The piece can be used meanwhile.
void Settle(PieceBoardElementView& view);
}  // namespace PieceMoves
