#include "merge/modification_pieces_action.h"
#include <algorithm>
#include <set>
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/piece_flyer.h"
#include "engine/base/holds.h"
#include "merge/match_progress.h"
#include "render/board_renderer.h"
#include "views/animations/merge_animations.h"

// Returns cells for the new pieces, from near to far, but the target last. If there are too few free cells, cells of
// the merged pieces are added, even locked ones: together they are always enough, so no piece is lost.
Cells ModificationPiecesAction::PlacesFor(BoardController& board, std::size_t count) const {
    auto places = board.BoardLogic()->EmptyCellsFinder()->FindRandomNear(To, count, 0.1F);
    if (std::erase(places, To) == 0 && places.size() == count) places.erase(places.begin());
    for (const auto& p : Positions)
        if (places.size() + 1 < count && p != To && !Holds(places, p)) places.push_back(p);
    std::stable_sort(places.begin(), places.end(), [&](auto a, auto b) {
        return BoardPosition::SqrMagnitude(a, To) < BoardPosition::SqrMagnitude(b, To);
    });
    places.push_back(To);
    return places;
}

// Returns the anchor for a new piece of several cells. If possible, the piece covers the target cell; cells of the
// merged pieces count as free. Otherwise it gets the nearest free block of 2 x 2 cells. Empty if there is no room.
std::optional<BoardPosition> ModificationPiecesAction::RoomFor(const BoardController& board, const Piece& large) const {
    const auto& logic = *board.BoardLogic();
    const auto is_free = [&](BoardPosition p) {
        const auto* there = logic.PieceAt(p);
        if (!there) return logic.IsPointValid(p) && !logic.IsLockedCell(p);
        return std::ranges::any_of(Positions, [&](auto merged) { return logic.PieceAt(merged) == there; });
    };
    for (const auto& offset : large.FootprintAt(BoardPosition::Zero)) {
        const auto anchor = To.Shifted(-offset.X, -offset.Y);
        if (std::ranges::all_of(large.FootprintAt(anchor), is_free)) return anchor;
    }
    const auto block = logic.EmptyCellsFinder()->Find2x2Area(To);
    return block ? std::optional(block->front()) : std::nullopt;
}

namespace {
// Shows the merge: the merged pieces fly together, the new ones appear, and the cells are unlocked.
void Show(ModificationPiecesAction& merge, BoardController& board, const ModificationPiecesAction::Pieces& created,
          const Cells& taken) {
    const auto self = Share(&merge);
    const auto spawn = New<MatchSpawnPiecesAtAnimation>();
    spawn->Pieces = created;
    spawn->OnComplete.Connect(Always{[self, taken, board = Handle(&board)] {
        if (!board) return;
        board->BoardLogic()->UnlockCells(self->Positions, *self);
        board->BoardLogic()->UnlockCells(taken, *self);
        if (const auto progress = board->GetComponent<MatchProgressComponent>()) progress->MatchComplete(self->To);
        if (self->OnComplete) self->OnComplete();
        if (self->OnCustomComplete) self->OnCustomComplete();
    }});
    const auto fly = New<MatchPieceToAnimation>();
    fly->To = merge.To;
    fly->Positions = merge.Positions;
    fly->NextPieces = created;
    fly->OnComplete.Connect(Always{[self, spawn, created, board = Handle(&board)] {
        if (!board) return;
        board->ActionExecutor()->AddAction(New<AnimationStartAction>(spawn));
        Cells where;
        for (const auto& piece : created) where.push_back(piece->TopPosition());
        if (self->OnSuccess) self->OnSuccess(where);
    }});
    board.GetComponent<BoardRenderer>()->AddAnimationToQueue(fly);
}
}  // namespace

bool ModificationPiecesAction::PerformAction(BoardController& board) {
    if (Positions.empty() || Positions.size() < NextPieces.size()) return false;
    auto& logic = *board.BoardLogic();
    std::optional<BoardPosition> room;
    if (const auto last = NextPieces.empty() ? nullptr : board.CreatePieceFromType(NextPieces.back());
        last && last->Multicellular()) {
        room = RoomFor(board, *last);
        if (!room) return false;
    }
    std::set<int> merged;
    for (const auto& p : Positions)
        if (const auto* piece = logic.PieceAt(p)) merged.insert(piece->PieceType());
    logic.RemovePiecesAt(Positions);

    auto places = PlacesFor(board, NextPieces.size());
    if (room) places.back() = *room;
    if (const auto progress = board.GetComponent<MatchProgressComponent>()) progress->MatchStart(To);
    Pieces created;
    Cells taken;
    auto& unannounced = logic.PieceFlyer()->Locker;
    for (std::size_t i = 0; i < NextPieces.size(); ++i) {
        const auto piece = board.CreatePieceFromType(NextPieces[i]);
        const bool is_returned = merged.contains(NextPieces[i]);
        if (is_returned) unannounced.Lock(*this);
        const bool was_added = piece && logic.AddPieceToBoard(places[i].X, places[i].Y, piece);
        if (is_returned) unannounced.Unlock(*this);
        if (!was_added) {
            LogBook::Error("[ModificationPiecesAction] => PerformAction: can't put piece " +
                           std::to_string(NextPieces[i]) + " at " + places[i].ToString());
            continue;
        }
        created.push_back(piece);
        taken.push_back(places[i]);
    }
    if (OnCreatePiece) OnCreatePiece(created);
    logic.LockCells(Positions, *this);
    logic.LockCells(taken, *this);
    for (const auto& piece : created)
        if (!merged.contains(piece->PieceType())) board.Events().Raise(PieceThrown{piece});
    Show(*this, board, created, taken);
    return true;
}
