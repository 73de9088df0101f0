#include "merge/scatter_actions.h"
#include <numeric>
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/pathfind_locker.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "economy/constants_data_manager.h"
#include "pieces/matchable_piece.h"
#include "render/board_renderer.h"
#include "views/animations/animation_overrides.h"
#include "views/animations/scatter_animations.h"

namespace {
using Counts = OrderedMap<int, int>;
using Created = std::vector<std::shared_ptr<Piece>>;

int Sum(const Counts& pieces) {
    return std::accumulate(pieces.begin(), pieces.end(), 0, [](int sum, auto& entry) { return sum + entry.second; });
}
bool IsObstacle(int type) { return PieceType::Is(type, PieceTypeFilter::Obstacle); }

void TakeOne(Counts& from, int type) {
    if (--from.at(type) == 0) from.erase(type);
}

// Takes the pieces that will replace the source out of `from`. Obstacles come first, since they can't be thrown.
std::vector<int> TakeReplacements(Counts& from, std::size_t cells) {
    std::vector<int> taken;
    for (const bool obstacles : {true, false})
        while (taken.size() < cells) {
            const auto next =
                std::ranges::find_if(from, [&](auto& entry) { return IsObstacle(entry.first) == obstacles; });
            if (next == from.end()) break;
            taken.push_back(next->first);
            TakeOne(from, taken.back());
        }
    return taken;
}
Counts WithoutObstacles(const Counts& pieces) {
    Counts others;
    for (const auto& [type, count] : pieces)
        if (!IsObstacle(type)) others[type] = count;
    return others;
}

std::shared_ptr<Piece> Put(BoardController& board, int type, BoardPosition at) {
    const auto piece = board.CreatePieceFromType(type);
    return piece && board.BoardLogic()->AddPieceToBoard(at.X, at.Y, piece) ? piece : nullptr;
}
std::vector<BoardPosition> CellsOf(const Created& pieces) {
    std::vector<BoardPosition> cells;
    for (const auto& piece : pieces) cells.push_back(piece->CachedPosition());
    return cells;
}

// Puts pieces from `left` on the cells, one on each, and removes them from `left`. Obstacles are skipped.
Created Land(BoardController& board, Counts& left, const std::vector<BoardPosition>& cells) {
    Created landed;
    for (const auto& cell : cells) {
        const auto next = std::ranges::find_if(left, [](auto& entry) { return !IsObstacle(entry.first); });
        if (next == left.end()) break;
        const auto piece = Put(board, next->first, cell);
        if (!piece) continue;
        landed.push_back(piece);
        TakeOne(left, piece->PieceType());
    }
    return landed;
}
// Removes the source and puts these pieces in its place.
Created Replace(BoardController& board, BoardPosition source, const std::vector<int>& types,
                const std::vector<BoardPosition>& place) {
    const auto gone = board.BoardLogic()->RemoveAndGetPieceFromBoard(source);
    Created created;
    for (std::size_t i = 0; i < types.size(); ++i)
        if (const auto piece = Put(board, types[i], place[i])) {
            board.Events().Raise(PieceThrown{piece});
            created.push_back(piece);
        }
    if (gone && PieceType::Is(gone->PieceType(), PieceTypeFilter::Tree))
        board.PathfindLocker()->RecalcCacheOnPieceRemoved(gone->PieceType());
    return created;
}

void Send(BoardController& board, std::shared_ptr<ReproductionPieceAnimation> animation, BoardPosition from,
          IBoardAction& action, std::function<void()> then) {
    animation->From = from;
    auto cells = CellsOf(animation->Pieces);
    if (!animation->BoardElement) cells.push_back(from);
    board.BoardLogic()->LockCells(cells, action);
    animation->OnComplete.Connect(
        Always{[cells, then = std::move(then), self = Share(&action), board = Handle(&board)] {
            if (!board) return;
            board->BoardLogic()->UnlockCells(cells, *self);
            if (then) then();
        }});
    board.GetComponent<BoardRenderer>()->AddAnimationToQueue(std::move(animation));
}
}  // namespace

bool ScatterPiecesAction::PerformAction(BoardController& board) {
    auto& logic = *board.BoardLogic();
    if (!Source || !Source->IsValidPieceAt(Source->CachedPosition())) return false;
    const auto from = Source->CachedPosition();
    const auto place = Source->FootprintAt(from);

    Counts left = Pieces;
    auto replacements = IsTargetReplace ? TakeReplacements(left, place.size()) : std::vector<int>();
    const Counts others = WithoutObstacles(left);
    const int wanted = Sum(others);
    std::vector<BoardPosition> cells;
    if (wanted > 0) {
        const auto constants = GameData<ConstantsDataManager>();
        cells = logic.GetComponent<EmptyCellsFinderComponent>()->FindRandomNearestSimilar(
            from, others, constants ? constants->EmptySearchPercent : 100);
        if (cells.empty()) {
            OnNoRoom();
            return false;
        }
    }
    const bool replace = IsTargetReplace && static_cast<int>(cells.size()) >= wanted;
    left = replace ? others : Pieces;
    if (!replace) replacements.clear();

    const Created landing = Land(board, left, cells);
    // The pieces that will replace the source count as still in the source.
    Counts to_come = left;
    for (const int type : replacements) ++to_come[type];
    OnPlaced(to_come, CellsOf(landing));

    const auto animation = New<ScatterPiecesAnimation>();
    animation->From = from;
    animation->Pieces = landing;
    animation->RewardEffect = RewardEffect;
    const auto self = Share(this);
    if (replace) {
        animation->LeaveResource = AnimationOverrideDataService::Find(
            Source->PieceType(), IsRetired ? &AnimationDef::OnReplace : &AnimationDef::OnDestroyFromBoard);
        animation->Replace = [self, left, replacements, place, from, board = Handle(&board)] {
            self->OnLanded(left);
            return Replace(*board, from, replacements, place);
        };
    }
    auto locked = CellsOf(landing);
    locked.insert(locked.end(), place.begin(), place.end());
    logic.LockCells(locked, *this);
    for (const auto& piece : landing) board.Events().Raise(PieceThrown{piece});
    animation->OnComplete.Connect(Always{[self, left, locked, replace, board = Handle(&board)] {
        if (!board) return;
        board->BoardLogic()->UnlockCells(locked, *self);
        if (!replace) self->OnLanded(left);
    }});
    board.GetComponent<BoardRenderer>()->AddAnimationToQueue(animation);
    return true;
}

bool EjectionPieceAction::PerformAction(BoardController& board) {
    if (!From && GetFrom) From = GetFrom();
    if (!From) return false;
    const auto animation = New<ReproductionPieceAnimation>();
    Counts rest = Pieces;
    const auto finder = board.BoardLogic()->GetComponent<EmptyCellsFinderComponent>();
    for (const auto& [type, count] : Pieces) {
        const auto cells = IsNextToLike ? finder->FindRandomNearestSimilar(*From, {{type, count}})
                                        : finder->CheckInFrontOrFindRandomNear(*From, static_cast<std::size_t>(count));
        if (cells.empty()) break;
        for (const auto& cell : cells) {
            const auto piece = Put(board, type, cell);
            if (!piece) continue;
            animation->Pieces.push_back(piece);
            board.BoardLogic()->LockCell(cell, *this);  // Locked, so that the next type gets other cells.
            TakeOne(rest, type);
        }
    }
    std::vector<BoardPosition> where;
    for (const auto& piece : animation->Pieces) {
        board.BoardLogic()->UnlockCell(piece->CachedPosition(), *this);
        where.push_back(piece->TopPosition());
    }
    if (!rest.empty() && OnNoRoom) OnNoRoom(rest);
    if (OnSuccess) OnSuccess(where);
    animation->AnimationResourceSearch = AnimationResourceSearch ? AnimationResourceSearch : [](int type) {
        return AnimationOverrideDataService::Find(type, &AnimationDef::OnMultiSpawn);
    };
    animation->BoardElement = BoardElement;
    Send(board, animation, *From, *this, OnComplete);
    return true;
}

bool ReproductionPieceAction::PerformAction(BoardController& board) {
    const auto animation = New<ReproductionPieceAnimation>();
    for (const auto& cell : Positions)
        if (const auto piece = Put(board, PieceTypeId, cell)) animation->Pieces.push_back(piece);
    animation->AnimationResourceSearch = AnimationResourceSearch;
    animation->BoardElement = BoardElement;
    Send(board, animation, From, *this, OnComplete);
    return true;
}
