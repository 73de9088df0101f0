#include "merge/drag_and_check_match_action.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/piece_type.h"
#include "engine/base/clock.h"
#include "engine/base/holds.h"
#include "merge/drops.h"
#include "merge/modification_pieces_action.h"
#include "pieces/field_finder.h"
#include "pieces/match_action_builder.h"
#include "pieces/match_definition.h"
#include "pieces/matchable_piece.h"
#include "render/board_renderer.h"
#include "views/animations/move_animations.h"
#include "views/view_definition.h"

namespace {
constexpr double kMaxWaitSeconds = 4;

// True for currency pieces and dishes at the end of their chain: the player uses them by a tap and can't merge them.
bool IsTapOnly(const MatchDefinitionComponent& chains, const Piece& piece) {
    const int type = piece.PieceType();
    return (PieceType::Is(type, PieceTypeFilter::Resource) || PieceType::Is(type, PieceTypeFilter::OrderPiece)) &&
           chains.GetLast(type) == type;
}
void TellSwap(const Piece& piece, bool isEnd) {
    if (const auto views = piece.GetComponent<ViewDefinitionComponent>()) views->OnSwap(isEnd);
}
}  // namespace

void DragAndCheckMatchAction::Warn(BoardController& board, WrongMerge::Hint hint, Piece* about) {
    board.Events().Raise(WrongMerge{hint, about});
}

void DragAndCheckMatchAction::Show(BoardController& board, std::shared_ptr<BoardAnimation> animation, Cells locked,
                                   std::vector<std::shared_ptr<Piece>> swapped) {
    board.BoardLogic()->LockCells(locked, *this);
    for (const auto& piece : swapped) TellSwap(*piece, false);
    animation->OnComplete.Connect(Always{[self = Share(this), locked, swapped, board = Handle(&board)] {
        if (board) board->BoardLogic()->UnlockCells(locked, *self);
        for (const auto& piece : swapped) TellSwap(*piece, true);
    }});
    board.GetComponent<BoardRenderer>()->AddAnimationToQueue(std::move(animation));
}

void DragAndCheckMatchAction::Reset(BoardController& board) {
    const auto back = New<ResetPiecePositionAnimation>(From);
    back->OnComplete.Connect(Always{[piece = board.BoardLogic()->GetPieceAt(From)] {
        if (!piece) return;
        if (const auto views = piece->GetComponent<ViewDefinitionComponent>()) views->OnDrag(true);
        for (const auto& part : piece->GetComponentsBy<IRefusedDropListener>()) part->OnDropRefused(*piece);
    }});
    board.GetComponent<BoardRenderer>()->AddAnimationToQueue(back);
}

bool DragAndCheckMatchAction::MustWait(const Piece& dragged) const {
    const auto& fields = *dragged.Board()->BoardLogic()->GetComponent<FieldFinderComponent>();
    const auto moves = [&](auto cell) { return fields.IsLandingAt(cell); };
    return std::ranges::any_of(dragged.Footprint(), moves) || std::ranges::any_of(dragged.FootprintAt(To), moves) ||
           MergesSoon(dragged, To);
}

bool DragAndCheckMatchAction::Wait(BoardController& board, const Piece& dragged) {
    if (Clock::Now() - *first_tried_at_ > kMaxWaitSeconds) return false;
    auto& logic = *board.BoardLogic();
    reserved_ = dragged.Footprint();
    reserved_.push_back(To);
    // Leave out cells that are locked already. Otherwise, two drops would wait for each other.
    std::erase_if(reserved_, [&](auto cell) { return logic.IsLockedCell(cell); });
    logic.LockCells(reserved_, *this);
    board.ActionExecutor()->AddAction(Share(this));
    return true;
}

bool DragAndCheckMatchAction::PerformAction(BoardController& board) {
    auto& logic = *board.BoardLogic();
    logic.UnlockCells(std::exchange(reserved_, {}), *this);
    if (!first_tried_at_) dropped_ = logic.GetPieceAt(From);
    // Give up if the dropped piece was removed, by a merge or a timer.
    if (!dropped_ || !dropped_->IsValidPieceAt(dropped_->CachedPosition())) return false;
    const auto piece = Share(&*dropped_);
    const bool has_waited = first_tried_at_.has_value();
    if (has_waited) From = piece->CachedPosition();  // Another drop may have moved the piece.
    else first_tried_at_ = Clock::Now();
    if (From != To && MustWait(*piece)) {
        if (Wait(board, *piece)) return true;
        Reset(board);
        return false;
    }
    const auto drag = piece->GetComponent<DraggablePieceComponent>();
    if (has_waited && drag && drag->IsUsedAt(To) && DropOnto(*piece, *logic.GetPieceAt(To), To, From)) return true;
    // IsUsedAt() is only true here if the piece at `To` has already refused to use the dragged one.
    if (From == To || !drag || !drag->IsValidDrag(To) || drag->IsUsedAt(To)) {
        Reset(board);
        return false;
    }
    targets_ = piece->FootprintAt(To);
    sources_ = piece->FootprintAt(From);
    if (std::all_of(targets_.begin(), targets_.end(), [&](auto p) { return logic.IsEmpty(p); })) {
        if (JoinsNeighbours && Merge(board)) return true;
        logic.MovePieceFromTo(From, To);
        Show(board, New<MovePieceFromToAnimation>(From, To), {From, To});
    } else if (piece->Multicellular()) {
        MoveMulticellular(board, *piece);
    } else {
        DropOnPiece(board, *piece, *Share(&*logic.GetPieceAt(To)));
    }
    return true;
}

void DragAndCheckMatchAction::DropOnPiece(BoardController& board, Piece& dragged, Piece& there) {
    const auto& chains = *board.BoardLogic()->GetComponent<MatchDefinitionComponent>();
    const int type = dragged.PieceType(), there_type = there.PieceType();
    if (type != there_type && type != PieceType::Boost_CR) {
        Cells field{From};
        board.BoardLogic()->GetComponent<FieldFinderComponent>()->Find(To, field);
        const bool tap_dragged = IsTapOnly(chains, dragged), tap_there = IsTapOnly(chains, there);
        if (field.size() > 2) {
            if (tap_dragged || tap_there) Warn(board, WrongMerge::TapOnlyItems, tap_dragged ? &dragged : &there);
            else Warn(board, WrongMerge::UnlikeItems, &dragged);
        }
        return MakeRoom(board, dragged, there);
    }
    if (IsTapOnly(chains, there)) Warn(board, WrongMerge::TapOnlyItems, &there);
    const auto a = dragged.GetComponent<MatchablePieceComponent>(), b = there.GetComponent<MatchablePieceComponent>();
    if ((!a || !b) && PieceType::Is(there_type, PieceTypeFilter::Holder)) Warn(board, WrongMerge::HolderItems, &there);
    if (a && b && a->IsMatchable() && b->IsMatchable()) {
        if (Merge(board)) return;
        const auto rule = board.BoardLogic()->GetComponent<MatchActionBuilderComponent>();
        if (rule->CheckMatch({From, To, To}, there_type, To).merges)  // True if one more piece would make a merge.
            Warn(board, WrongMerge::TwoItems, nullptr);
    }
    MakeRoom(board, dragged, there);
}

bool DragAndCheckMatchAction::Merge(BoardController& board) {
    Cells field;
    const auto rule = board.BoardLogic()->GetComponent<MatchActionBuilderComponent>();
    const int type = rule->FindDropField(From, To, field);
    const auto action = type == -1 ? nullptr : rule->GetMatchAction(field, type, To);
    return action && board.ActionExecutor()->PerformAction(action);
}

void DragAndCheckMatchAction::MakeRoom(BoardController& board, Piece& dragged, Piece& there) {
    auto& logic = *board.BoardLogic();
    const auto free = From.IsNeighbor(To) ? Cells() : logic.EmptyCellsFinder()->FindNear(To, 1);
    if (!free.empty()) {
        logic.MovePieceFromTo(To, free.front());
        logic.MovePieceFromTo(From, To);
        return Show(board, New<MovePiecesFromToAnimation>(Cells{To, From}, Cells{free.front(), To}),
                    {From, To, free.front()});
    }
    logic.SwapPieces(From, To);
    Show(board, New<SwapPiecesAnimation>(From, To), {From, To}, {Share(&dragged), Share(&there)});
}

void DragAndCheckMatchAction::MoveMulticellular(BoardController& board, Piece& piece) {
    auto& logic = *board.BoardLogic();
    Cells occupied;
    for (const auto& p : targets_)
        if (const auto other = logic.GetPieceAt(p); other && other != &piece) occupied.push_back(p);
    const std::size_t needed = occupied.size() + targets_.size() - 1;
    auto free = logic.EmptyCellsFinder()->FindRandomNear(To, needed, 0.1F);
    if (free.size() < needed) return SwapMulticellular(board, piece);
    std::erase_if(free, [&](auto p) { return Holds(targets_, p); });

    Cells from = occupied, to;
    for (const auto& p : occupied) {  // Each piece goes to the nearest free cell left.
        const auto steps = [&](BoardPosition q) { return std::abs(q.X - p.X) + std::abs(q.Y - p.Y); };
        const auto nearest =
            std::min_element(free.begin(), free.end(), [&](auto a, auto b) { return steps(a) < steps(b); });
        if (nearest == free.end()) return SwapMulticellular(board, piece);
        to.push_back(*nearest);
        free.erase(nearest);
    }
    from.push_back(From);
    to.push_back(To);
    for (std::size_t i = 0; i < from.size(); ++i) logic.MovePieceFromTo(from[i], to[i]);
    Cells locked = from;
    locked.insert(locked.end(), to.begin(), to.end());
    Show(board, New<MovePiecesFromToAnimation>(from, to), std::move(locked));
}

void DragAndCheckMatchAction::SwapMulticellular(BoardController& board, Piece& piece) {
    auto& logic = *board.BoardLogic();
    const auto large = Share(&piece);
    std::vector<std::pair<BoardPosition, std::shared_ptr<Piece>>> displaced;
    for (const auto& p : targets_)
        if (const auto other = logic.GetPieceAt(p); other && other != &piece) displaced.emplace_back(p, Share(&*other));

    auto swap = New<MulticellularSwapPiecesAnimation>();
    swap->MulticellularPiece = large;
    swap->FromPositions = sources_;
    swap->To = To;
    swap->AllSpace = targets_;
    for (const auto& p : sources_)
        if (!Holds(targets_, p)) swap->AllSpace.push_back(p);
    swap->AllPieces.assign(targets_.size(), large);

    // All observers are notified before any piece leaves its cell.
    const auto left = [&](std::size_t i) { return swap->AllSpace[targets_.size() + i]; };
    large->Observers()->OnMovedFromToStart(From, To);
    for (std::size_t i = 0; i < displaced.size(); ++i)
        displaced[i].second->Observers()->OnMovedFromToStart(displaced[i].first, left(i));
    for (const auto& p : sources_) logic.RemovePieceFromBoardSilent(p);
    for (const auto& [p, other] : displaced) logic.RemovePieceFromBoardSilent(p);
    for (const auto& p : targets_) logic.AddPieceToBoardSilent(p.X, p.Y, large);
    for (std::size_t i = 0; i < displaced.size(); ++i) {
        const auto& [from, other] = displaced[i];
        logic.AddPieceToBoardSilent(left(i).X, left(i).Y, other);
        other->Observers()->OnMovedFromToFinish(from, left(i));
        swap->AllPieces.push_back(other);
    }
    large->Observers()->OnMovedFromToFinish(From, To);

    Cells locked = sources_;
    locked.insert(locked.end(), targets_.begin(), targets_.end());
    Show(board, swap, std::move(locked),
         {swap->AllPieces.begin() + static_cast<std::ptrdiff_t>(targets_.size()) - 1, swap->AllPieces.end()});
}
