// How animations move the views of pieces. Times are in seconds.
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
Vec3 PlaceOf(const BoardRenderer& board, BoardPosition at);  // of a view in that cell
Vec3 MiddleOf(const Piece& piece);                           // of all cells that it covers
int WidthOf(const Piece& piece);                             // in cells

void SortOnTop(const BoardRenderer& board, BoardElementView& view);  // in front of every piece, until it lands
// Puts it in place and in order again, unless it has left that cell meanwhile.
Hook Land(BoardRenderer& board, const Handle<BoardElementView>& view, BoardPosition at);

// The panels above a piece hide while its view is on its way.
void ToggleView(bool state, const std::vector<std::shared_ptr<Piece>>& pieces);

// Grows or shrinks it about the middle of its piece, which for a large one lies above the cell that it stands in.
Part SwellTo(BoardElementView& view, double scale, double seconds);
void Swell(BoardElementView& view, double scale);  // at once
// Back to its size, and then behind what stands before it, while whoever wants the piece has it already.
void Settle(PieceBoardElementView& view);
}  // namespace PieceMoves
