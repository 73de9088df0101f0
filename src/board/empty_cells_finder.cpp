#include "board/empty_cells_finder.h"
#include <cmath>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/piece_positions_cache.h"
#include "engine/base/holds.h"
#include "engine/system/random.h"

namespace {
constexpr int kHiddenPenalty = 3;  // In cells. Added to the distance of hidden cells.

void KeepFirst(Cells& cells, std::size_t amount) {
    if (cells.size() > amount) cells.resize(amount);
}
}  // namespace

void EmptyCellsFinderComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    context_ = dynamic_cast<BoardLogicComponent*>(&boardLogic);
}

void EmptyCellsFinderComponent::AddEmpty(BoardPosition point) {
    if (!context_->IsEmpty(point)) return;
    if (!empty_.Covers(point)) empty_ = CellSet(context_->Width(), context_->Height());
    empty_.Add(point);
}

Cells EmptyCellsFinderComponent::Unlocked() const {
    auto cells = empty_.List();
    std::erase_if(cells, [this](BoardPosition p) { return context_->IsLockedCell(p); });
    return cells;
}

Cells EmptyCellsFinderComponent::Nearest(BoardPosition point, const Cells& cells, std::size_t amount) const {
    const auto sorted = point.GetImmediate(cells, {}, cells.size());
    const auto distance_to = [&](BoardPosition p) { return std::sqrt(BoardPosition::SqrMagnitude(point, p)); };
    std::vector<std::pair<float, BoardPosition>> places;
    for (std::size_t i = 0; i < sorted.size() && amount > 0; ++i) {
        const float distance = distance_to(sorted[i]);
        // Stop here if all further cells are too far away, even compared with hidden cells that are nearer.
        if (i >= amount && distance > distance_to(sorted[amount - 1]) + kHiddenPenalty) break;
        places.emplace_back(IsHidden(sorted[i]) ? distance + kHiddenPenalty : distance, sorted[i]);
    }
    std::ranges::stable_sort(places, {}, &std::pair<float, BoardPosition>::first);
    Cells nearest;
    for (std::size_t i = 0; i < std::min(amount, places.size()); ++i) nearest.push_back(places[i].second);
    return nearest;
}

Cells EmptyCellsFinderComponent::FindNear(BoardPosition point, std::size_t amount) const {
    return Nearest(point, Unlocked(), amount);
}

Cells EmptyCellsFinderComponent::FindRandomNear(BoardPosition point, std::size_t amount, float extraSpace) const {
    const float candidates = (std::max(extraSpace, 0.0f) + 1) * static_cast<float>(amount);
    auto cells = FindNear(point, static_cast<std::size_t>(std::nearbyint(candidates)));
    Random::Shared().Shuffle(cells);
    KeepFirst(cells, amount);
    return cells;
}

Cells EmptyCellsFinderComponent::CheckInFrontOrFindRandomNear(BoardPosition point, std::size_t amount) const {
    if (empty_.Empty()) return {};
    const auto front = point.Down();
    if (amount == 1 && context_->IsPointValid(front) && context_->IsEmpty(front) && !context_->IsLockedCell(front) &&
        !IsHidden(front))
        return {front};
    auto cells = FindRandomNear(point, amount * 5, 0);
    const auto hidden = std::ranges::stable_partition(cells, [this](auto& p) { return !IsHidden(p); });
    Cells in_front;
    std::copy_if(cells.begin(), hidden.begin(), std::back_inserter(in_front), [&](auto& p) { return p.Y < point.Y; });
    if (in_front.size() >= amount) cells = std::move(in_front);
    KeepFirst(cells, amount);
    return cells;
}

bool EmptyCellsFinderComponent::CheckFreeSpaceNearPositionHard(BoardPosition position, int amount) const {
    return amount < 1 ||
           FindNear(position, static_cast<std::size_t>(amount)).size() == static_cast<std::size_t>(amount);
}

bool EmptyCellsFinderComponent::CheckFreeSpaceNearPositionSoft(BoardPosition position, int amount) const {
    return amount < 1 || !FindNear(position, 1).empty();
}

Cells EmptyCellsFinderComponent::FindAreaByPoint(BoardPosition targetPoint,
                                                 const std::function<bool(BoardPosition)>& condition) const {
    Cells area;
    CellSet seen(context_->Width(), context_->Height());
    const auto visit = [&](BoardPosition p) {
        if (seen.Add(p) && condition(p)) area.push_back(p);
    };
    visit(targetPoint);
    for (std::size_t i = 0; i < area.size(); ++i) {
        const auto p = area[i];
        for (const auto next : {p.Left(), p.Up(), p.Right(), p.Down()}) visit(next);
    }
    return area;
}

Cells EmptyCellsFinderComponent::FindEmptyAreaByPoint(BoardPosition targetPoint) const {
    return FindAreaByPoint(targetPoint, [this](BoardPosition p) { return context_->IsEmpty(p); });
}

std::optional<Cells> EmptyCellsFinderComponent::Find2x2Area(BoardPosition startAt) const {
    const auto available = [this](BoardPosition p) {
        return context_->IsPointValid(p) && !context_->IsLockedCell(p) && context_->IsEmpty(p);
    };
    const auto block = [](BoardPosition p) { return Cells{p, p.Up(), p.Right(), p.TopRight()}; };
    const auto free = [&](BoardPosition p) {
        const auto cells = block(p);
        return std::all_of(cells.begin(), cells.end(), available);
    };
    startAt = startAt.SetZ(BoardLayer::Piece);
    std::optional<Cells> hidden_block;  // The nearest free block that is hidden.
    int hidden_ring = 0;
    const auto take = [&](BoardPosition p, int ring) {
        if (!free(p)) return false;
        if (!IsHidden(p.Right())) return true;
        if (!hidden_block) hidden_block = block(p), hidden_ring = ring;
        return false;
    };
    if (take(startAt, 0)) return block(startAt);
    // Search in square rings around the start, clockwise from the upper left corner.
    const BoardPosition sides[] = {{1, 0, 0}, {0, -1, 0}, {-1, 0, 0}, {0, 1, 0}};
    for (int ring = 1; ring <= std::max(context_->Width(), context_->Height()); ++ring) {
        if (hidden_block && ring > hidden_ring + kHiddenPenalty) break;
        auto p = startAt.TopLeftAtDistance(ring);
        for (const auto step : sides)
            for (int i = 0; i < 2 * ring; ++i) {
                p = p + step;
                if (take(p, ring)) return block(p);
            }
    }
    return hidden_block;
}

Cells EmptyCellsFinderComponent::FindRandomNearestSimilar(BoardPosition point, const OrderedMap<int, int>& pieces,
                                                          int chance) const {
    if (chance == 0 || empty_.Empty()) return {};
    std::size_t total = 0;
    for (const auto& [type, amount] : pieces) total += static_cast<std::size_t>(amount);
    const auto candidates = Unlocked();
    if (candidates.size() < total) return candidates;

    auto reserve = SortPositionByDistanceAndScreen(point, candidates, false);
    Cells found;
    for (const auto& [type, amount] : pieces) {
        Cells beside;  // Free cells beside pieces of this type.
        for (const auto& like : context_->PositionsCache()->GetUnlockedPiecePositionsByType(type))
            for (const auto& p : like.Neighbors())
                if (Holds(reserve, p) && !Holds(beside, p)) beside.push_back(p);
        const bool any = !beside.empty();
        beside = SortPositionByDistanceAndScreen(point, beside, true);
        std::erase_if(beside, IsHidden);
        for (int i = 0; i < amount; ++i) {
            const bool like = any && Random::Shared().Below(100) <= chance && !beside.empty();
            const auto p = like ? beside.front() : reserve.front();
            std::erase(beside, p);
            std::erase(reserve, p);
            found.push_back(p);
        }
    }
    return found;
}

BoardPosition EmptyCellsFinderComponent::VectorToBoardPosition(Vec2 screen) const {
    const auto definition = context_->Board()->BoardDef();
    return definition->GetSectorPosition(definition->ViewCamera->ToWorld(screen)).SetZ(BoardLayer::Piece);
}

BoardPosition EmptyCellsFinderComponent::ScreenCenter() const {
    return VectorToBoardPosition(context_->Board()->BoardDef()->ViewCamera->ScreenSize() * 0.5);
}

float EmptyCellsFinderComponent::ScreenDistance() const {
    const auto corner = VectorToBoardPosition(context_->Board()->BoardDef()->ViewCamera->ScreenSize());
    return BoardPosition::SqrMagnitude(ScreenCenter(), corner.DownAtDistance(2));
}

std::optional<BoardPosition> EmptyCellsFinderComponent::FindFreePointNearScreenCenter() const {
    const auto nearest = FindNear(ScreenCenter(), 1);
    return nearest.empty() ? std::nullopt : std::optional(nearest.front());
}

std::optional<BoardPosition> EmptyCellsFinderComponent::CheckFreeSpaceReward(int amount) const {
    const auto target = FindFreePointNearScreenCenter();
    return target && CheckFreeSpaceNearPositionHard(*target, amount) ? target : std::nullopt;
}

Cells EmptyCellsFinderComponent::SortPositionByDistanceAndScreen(BoardPosition target, const Cells& positions,
                                                                 bool ignoreInvisible) const {
    if (positions.empty()) return {};
    const auto definition = context_->Board()->BoardDef();
    const Rect free = definition->ViewCamera->UncoveredArea();
    Cells visible, hidden;
    for (const auto& p : positions) {
        (free.Has(definition->GetScreenPosition(p.X, p.Y)) ? visible : hidden).push_back(p);
    }
    auto sorted = Nearest(target, visible, visible.size());
    if (!ignoreInvisible) {
        const auto rest = Nearest(target, hidden, hidden.size());
        sorted.insert(sorted.end(), rest.begin(), rest.end());
    }
    return sorted;
}
