#include "robot/robot.h"
#include <set>
#include "board/board_events.h"
#include "board/empty_cells_finder.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"
#include "board/piece.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "merge/drops.h"
#include "pieces/match_definition.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "robot/board_picture.h"
#include "world/rewards_store.h"

std::string WrongWith(const BoardController& board, bool at_rest) {
    const auto& logic = *board.BoardLogic();
    const auto& cache = *logic.PositionsCache();
    std::string wrong;
    const auto complain = [&](BoardPosition at, const std::string& what) {
        wrong += at.ToString() + " " + what + "\n";
    };

    std::set<std::pair<int, std::string>> cached, standing;  // Pairs of type and cell.
    for (const auto& [type, positions] : cache.Cache())
        for (const auto& at : positions)
            if (!cached.emplace(type, at.ToString()).second) complain(at, "is twice in PiecePositionsCache");

    int free = 0;
    for (const auto& at : BoardPosition::GetRect({0, 0, BoardLayer::Piece}, logic.Width(), logic.Height())) {
        const auto* piece = logic.PieceAt(at);
        const int type = logic.GetElementTypeAt(at);
        if (!piece) {
            ++free;
            if (type != BoardLogicComponent::kFresh && type != BoardLogicComponent::kRemoved)
                complain(at, "is empty, but has the type of a piece");
            if (at_rest && logic.IsLockedCell(at)) complain(at, "is empty, but stays locked");
            continue;
        }
        if (type != piece->PieceType()) complain(at, "has the type of another piece");
        if (type == PieceType::Empty) continue;
        if (at_rest && logic.IsLockedCell(at)) complain(at, "stays locked");
        const auto anchor = piece->CachedPosition();
        if (logic.PieceAt(anchor) != piece) complain(at, "has a piece whose own position is " + anchor.ToString());
        if (anchor != at) {
            if (!piece->Multicellular()) complain(at, "has a piece that is also in another cell");
            continue;
        }
        standing.emplace(type, at.ToString());
        if (!at_rest) continue;
        const auto view = piece->ActorView();
        if (!view || board.GetComponent<BoardRenderer>()->GetElementAt(at) != view)
            complain(at, "has no view, or the view of another piece");
        else if (view->IsOutOfPlace()) complain(at, "has its view in the wrong place");
    }
    for (const auto& [type, at] : cached)
        if (!standing.contains({type, at})) wrong += at + " has a piece in PiecePositionsCache that isn't there\n";
    for (const auto& [type, at] : standing)
        if (!cached.contains({type, at})) wrong += at + " is missing in PiecePositionsCache\n";
    if (static_cast<int>(logic.EmptyCellsFinder()->EmptyCount()) != free)
        wrong += fmt::format("{} cells are empty, but EmptyCellsFinder counts {}\n", free,
                             logic.EmptyCellsFinder()->EmptyCount());
    return wrong;
}

Robot::Robot(BoardController& board, Hand& hand, int seed) : board_(&board), hand_(&hand), random_(seed) {
    expected_ = Count();
    stored_ = Stored();
    board.Events().On<PiecesMatched>().Connect(this, &Robot::OnMatch);
    board.Events().On<FogCleared>().Connect(this, [this] { lifted_fog_ = true; });
}

Robot::Census Robot::Count() const {
    Census count;
    for (const auto& [type, positions] : board_->BoardLogic()->PositionsCache()->Cache())
        if (!positions.empty()) count[type] = static_cast<int>(positions.size());
    return count;
}

Robot::Census Robot::Stored() const {
    Census count;
    for (const auto& [type, positions] : board_->BoardLogic()->PositionsCache()->Cache())
        for (const auto& at : positions)
            if (const auto store = board_->BoardLogic()->PieceAt(at)->GetComponent<RewardsStoreComponent>())
                for (const auto& [held, amount] : store->Rewards()) count[held] += amount;
    return count;
}

void Robot::OnMatch(const PiecesMatched& match) {
    Census taken;
    for (const auto& at : match.SourcePiecePositions) ++taken[board_->BoardLogic()->GetPieceAt(at)->PieceType()];
    matches_.emplace_back(match, taken);
    ++merges_;
}

// When an islander wakes, all parts of the portrait are removed: the merge uses some, and the player gets coins for the
// others.
std::string Robot::CheckPortraits(Census& given) const {
    const auto& chains = *board_->BoardLogic()->GetComponent<MatchDefinitionComponent>();
    std::string wrong;
    for (const auto& [islander, count] : Census(given)) {
        if (count <= 0 || !PieceType::Is(islander, PieceTypeFilter::Character)) continue;
        int left = chains.GetPieceAmountForMatch(chains.GetPrevious(islander));
        auto gone = chains.GetChain(islander);
        gone.back() = PieceType::Boost_CR;  // A wishing orb may have replaced a part.
        for (const int part : gone) left += std::exchange(given[part], 0);
        for (int coins = PieceType::Soft1; coins < PieceType::Soft1 + 4; ++coins)
            left += std::exchange(given[coins], 0);
        if (left != 0 || count != 1)
            wrong += fmt::format("{} {} woke instead of one, or the coins for the portraits are wrong by {}\n", count,
                                 PieceType::Parse(islander), left);
        given[islander] = 0;
    }
    return wrong;
}

// New pieces must come from a merge or from the store of another piece, and missing pieces must have gone into a merge.
// A merge creates `CreatedPiecesCount` pieces: of the next type and, for those left over, of the merged type.
std::string Robot::CheckCensus() {
    auto now = Count(), given = now;
    for (const auto& [type, count] : expected_) given[type] -= count;
    const auto stored = std::exchange(stored_, Stored());
    for (const auto& [type, count] : stored) given[type] -= std::max(0, count - stored_[type]);
    int made = 0;
    std::set<int> possible;
    for (const auto& [match, taken] : matches_) {
        made += match.CreatedPiecesCount;
        possible.insert(match.CreatedPieceType);
        for (const auto& [type, count] : taken) given[type] += count, possible.insert(type);
    }
    matches_.clear();
    expected_ = std::move(now);
    if (std::exchange(lifted_fog_, false)) return {};  // Many pieces were under the fog.
    std::string wrong = CheckPortraits(given);
    for (const auto& [type, count] : given) {
        if (count < 0 && PieceType::Is(type, PieceTypeFilter::Resource)) continue;  // Collected by a tap.
        made -= count;
        if (count < 0) wrong += fmt::format("{} pieces {} are lost\n", -count, PieceType::Parse(type));
        if (count > 0 && !possible.contains(type))
            wrong += fmt::format("{} pieces {} came from nowhere\n", count, PieceType::Parse(type));
    }
    if (made != 0) wrong += fmt::format("there are {} pieces fewer than the merges have made\n", made);
    return wrong;
}

BoardPosition Robot::SomePiece() {
    std::vector<BoardPosition> movable;
    for (const auto& [type, positions] : board_->BoardLogic()->PositionsCache()->Cache())
        for (const auto& at : positions) {
            const auto piece = board_->BoardLogic()->GetPieceAt(at);
            if (piece && IsDraggable(*piece) && board_->PathfindLocker()->HasPath(*piece)) movable.push_back(at);
        }
    if (movable.empty()) return {random_.Below(40), random_.Below(40), BoardLayer::Piece};
    return movable[static_cast<std::size_t>(random_.Below(static_cast<int>(movable.size())))];
}

// Chooses where to drop a piece: usually on or beside another one of its type. Otherwise a cell nearby, or any cell,
// even outside the board.
BoardPosition Robot::SomeTarget(BoardPosition from) {
    const auto piece = board_->BoardLogic()->GetPieceAt(from);
    const int chance = random_.Below(10);
    if (piece && chance < 6) {
        const auto like = board_->BoardLogic()->PositionsCache()->GetPiecePositionsByType(piece->PieceType());
        if (like.size() > 1) {
            const auto at = like[static_cast<std::size_t>(random_.Below(static_cast<int>(like.size())))];
            return random_.Below(2) == 0 ? at : at.Neighbors()[static_cast<std::size_t>(random_.Below(4))];
        }
    }
    if (chance < 9) return from.Shifted(random_.Between(-4, 4), random_.Between(-4, 4));
    return {random_.Between(-3, 43), random_.Between(-3, 43), BoardLayer::Piece};
}

std::string Robot::Move() {
    const auto from = SomePiece(), to = SomeTarget(from);
    const int kind = random_.Below(20);
    const auto piece = board_->BoardLogic()->GetPieceAt(from);
    // A tap would collect the piece.
    const bool is_collected = piece && PieceType::Is(piece->PieceType(), PieceTypeFilter::Resource);
    if (kind < 2 && !is_collected) {
        hand_->Tap(from);
        return "tap " + from.ToString();
    }
    if (kind == 2) {
        hand_->DragWithTwo(from, to);
        return fmt::format("drag with two fingers from {} to {}", from.ToString(), to.ToString());
    }
    hand_->Drag(from, to, random_.Between(1, 6));
    return fmt::format("drag from {} to {}", from.ToString(), to.ToString());
}

std::string Robot::Play() {
    const BoardPicture before(*board_);
    const auto move = Move();
    const bool at_rest = random_.Below(4) == 0;  // False: the next move begins during the animations of this one.
    std::string wrong;
    if (!at_rest)
        for (int i = random_.Between(1, 40); i > 0; --i) Frame::Step(1 / 60.0);
    else if (!hand_->Watch()) wrong = "the animations didn't end within ten seconds\n";
    wrong += WrongWith(*board_, at_rest) + CheckCensus();
    if (wrong.empty()) return {};
    return fmt::format("{}\n{}before:\n{}after:\n{}", move, wrong, before.Text(), BoardPicture(*board_).Text());
}
