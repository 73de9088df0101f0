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

    std::set<std::pair<int, std::string>> cached, standing;  // type and cell
    for (const auto& [type, positions] : cache.Cache())
        for (const auto& at : positions)
            if (!cached.emplace(type, at.ToString()).second) complain(at, "is in the cache twice");

    int free = 0;
    for (const auto& at : BoardPosition::GetRect({0, 0, BoardLayer::Piece}, logic.Width(), logic.Height())) {
        const auto* piece = logic.PieceAt(at);
        const int type = logic.GetElementTypeAt(at);
        if (!piece) {
            ++free;
            if (type != BoardLogicComponent::kFresh && type != BoardLogicComponent::kRemoved)
                complain(at, "is empty, yet has a type");
            if (at_rest && logic.IsLockedCell(at)) complain(at, "is free but locked for good");
            continue;
        }
        if (type != piece->PieceType()) complain(at, "has the type of another piece");
        if (type == PieceType::Empty) continue;
        if (at_rest && logic.IsLockedCell(at)) complain(at, "is locked for good");
        const auto anchor = piece->CachedPosition();
        if (logic.PieceAt(anchor) != piece)
            complain(at, "holds a piece that believes to stand at " + anchor.ToString());
        if (anchor != at) {
            if (!piece->Multicellular()) complain(at, "holds a piece that stands elsewhere too");
            continue;
        }
        standing.emplace(type, at.ToString());
        if (!at_rest) continue;
        const auto view = piece->ActorView();
        if (!view || board.GetComponent<BoardRenderer>()->GetElementAt(at) != view)
            complain(at, "has no view, or another piece's");
        else if (view->IsMoved()) complain(at, "has a view that lies elsewhere");
    }
    for (const auto& [type, at] : cached)
        if (!standing.contains({type, at})) wrong += at + " is cached but empty\n";
    for (const auto& [type, at] : standing)
        if (!cached.contains({type, at})) wrong += at + " is not in the cache\n";
    if (static_cast<int>(logic.EmptyCellsFinder()->EmptyCount()) != free)
        wrong += fmt::format("{} cells are free, {} are known as free\n", free, logic.EmptyCellsFinder()->EmptyCount());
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

// An islander wakes: all parts of his portrait go, as many as a merge takes for him, and the others for coins.
std::string Robot::CheckPortraits(Census& given) const {
    const auto& chains = *board_->BoardLogic()->GetComponent<MatchDefinitionComponent>();
    std::string wrong;
    for (const auto& [islander, count] : Census(given)) {
        if (count <= 0 || !PieceType::Is(islander, PieceTypeFilter::Character)) continue;
        int left = chains.GetPieceAmountForMatch(chains.GetPrevious(islander));
        auto gone = chains.GetChain(islander);
        gone.back() = PieceType::Boost_CR;  // stood in for a part
        for (const int part : gone) left += std::exchange(given[part], 0);
        for (int coins = PieceType::Soft1; coins < PieceType::Soft1 + 4; ++coins)
            left += std::exchange(given[coins], 0);
        if (left != 0 || count != 1)
            wrong += fmt::format("{} of {} woke, and {} coins are too many\n", count, PieceType::Parse(islander), left);
        given[islander] = 0;
    }
    return wrong;
}

// Pieces come out of others that held them, or by merges: these take their sources, and give as many as they say, of
// the next type and, left over, of a source.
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
    if (std::exchange(lifted_fog_, false)) return {};  // much lay below it
    std::string wrong = CheckPortraits(given);
    for (const auto& [type, count] : given) {
        if (count < 0 && PieceType::Is(type, PieceTypeFilter::Resource)) continue;  // a tap put it into the purse
        made -= count;
        if (count < 0) wrong += fmt::format("{} of {} are lost\n", -count, PieceType::Parse(type));
        if (count > 0 && !possible.contains(type))
            wrong += fmt::format("{} of {} came from nowhere\n", count, PieceType::Parse(type));
    }
    if (made != 0) wrong += fmt::format("{} pieces fewer than the merges made\n", made);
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

// Mostly beside a piece of its kind; else near by, or anywhere, also off the board.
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
    const bool takes = piece && PieceType::Is(piece->PieceType(), PieceTypeFilter::Resource);  // off the board
    if (kind < 2 && !takes) {
        hand_->Tap(from);
        return "tap " + from.ToString();
    }
    if (kind == 2) {
        hand_->DragWithTwo(from, to);
        return fmt::format("two fingers from {} over {}", from.ToString(), to.ToString());
    }
    hand_->Drag(from, to, random_.Between(1, 6));
    return fmt::format("drag from {} to {}", from.ToString(), to.ToString());
}

std::string Robot::Play() {
    const BoardPicture before(*board_);
    const auto move = Move();
    const bool at_rest = random_.Below(4) == 0;  // else the next move comes while the last one is still shown
    std::string wrong;
    if (!at_rest)
        for (int i = random_.Between(1, 40); i > 0; --i) Frame::Step(1 / 60.0);
    else if (!hand_->Watch()) wrong = "something moves forever\n";
    wrong += WrongWith(*board_, at_rest) + CheckCensus();
    if (wrong.empty()) return {};
    return fmt::format("{}\n{}before:\n{}after:\n{}", move, wrong, before.Text(), BoardPicture(*board_).Text());
}
