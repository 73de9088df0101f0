#include "board/pathfind_locker.h"
#include <algorithm>
#include <unordered_set>
#include "board/area_access_controller.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/piece_flyer.h"
#include "board/piece_type.h"
#include "engine/base/holds.h"

PathfindRegion::PathfindRegion(BoardController& board) : board_(&board) {}

bool PathfindRegion::Contains(BoardPosition position) const { return Holds(positions_, position); }

void PathfindRegion::AddPosition(BoardPosition position) {
    position = position.SetZ(BoardLayer::Piece);
    positions_.push_back(position);
    auto* piece = board_->BoardLogic()->PieceAt(position);
    if (!piece) return;
    const bool listed = piece->Multicellular() && Holds(pieces_, piece);
    if (!listed) pieces_.push_back(piece);
}

void PathfindRegion::RemovePosition(BoardPosition position) {
    position = position.SetZ(BoardLayer::Piece);
    std::erase(positions_, position);
    std::erase(pieces_, board_->BoardLogic()->GetPieceAt(position));
}

std::vector<Handle<Piece>> PathfindRegion::RegionPieces() const { return pieces_; }

bool PathfindRegion::RecalculateState() {
    std::erase_if(pieces_, [](auto& piece) { return !piece || !piece->IsValidPieceAt(piece->CachedPosition()); });
    if (pieces_.empty()) return false;
    const auto& first = *pieces_.front();
    auto path = board_->Pathfinder()->HasPath(first.CachedPosition(),
                                              board_->AreaAccessController()->AvailiablePositions(), first);
    blockers_ = std::move(path.Blockers);
    return path.Found;
}

void PathfindLockerComponent::OnRegisterEntity(ECSEntity& board) { context_ = dynamic_cast<BoardController*>(&board); }

Cells PathfindLockerComponent::GetBlockPathPositions(const Piece& piece) const {
    const auto blocked = blocked_.find(piece.Id());
    return blocked == blocked_.end() ? Cells() : blocked->second;
}

Handle<Piece> PathfindLockerComponent::FindWhatToClear(const Piece& closed, const PriceToClear& price) const {
    struct Way {
        std::int64_t cost;
        Handle<Piece> end;
    };
    std::vector<Way> open;
    std::unordered_set<ObjectId> seen{closed.Id()};
    const auto add_obstacles = [&](const Piece& piece, std::int64_t cost) {
        for (const auto& cell : GetBlockPathPositions(piece)) {
            const auto next = context_->BoardLogic()->GetPieceAt(cell);
            if (const auto more = next ? price(*next) : std::nullopt) open.push_back({cost + *more, next});
        }
    };
    add_obstacles(closed, 0);
    while (!open.empty()) {
        const auto cheapest = std::ranges::min_element(open, {}, &Way::cost);
        const auto way = *cheapest;
        open.erase(cheapest);
        if (!seen.insert(way.end->Id()).second) continue;
        if (HasPath(*way.end)) return way.end;
        add_obstacles(*way.end, way.cost);
    }
    return nullptr;
}

void PathfindLockerComponent::RemoveFromCache(const Piece& piece) { blocked_.erase(piece.Id()); }

void PathfindLockerComponent::CloseOnClosedGround(Piece& piece) {
    for (const auto& region : GetRegionsByPosition(piece.CachedPosition())) {
        region->RemovePosition(piece.CachedPosition());
        region->AddPosition(piece.CachedPosition());
        ClosePiece(piece, region->BlockPathPieces());
    }
}

void PathfindLockerComponent::ClosePiece(Piece& piece, const Cells& blockers) {
    if (blocked_.insert_or_assign(piece.Id(), blockers).second) {
        if (auto listener = piece.PathfindLockListener()) listener->OnToggleLock(true);
        for (auto& part : piece.GetComponentsBy<ILockerComponent>()) part->Locker()->Lock(*this);
    }
    if (auto listener = piece.PathfindLockListener()) listener->UpdatePathState(false);
}

void PathfindLockerComponent::OpenPiece(Piece& piece) {
    if (piece.PieceType() == PieceType::LockedEmpty) unlocked_empty_.push_back(&piece);
    if (blocked_.erase(piece.Id()) > 0) {
        if (auto listener = piece.PathfindLockListener()) listener->OnToggleLock(false);
        for (auto& part : piece.GetComponentsBy<ILockerComponent>()) part->Locker()->Unlock(*this);
    }
    if (auto listener = piece.PathfindLockListener()) listener->UpdatePathState(true);
}

void PathfindLockerComponent::OpenRegion(const PathfindRegion& region) {
    for (auto& piece : region.RegionPieces())
        if (piece) OpenPiece(*piece);
}

void PathfindLockerComponent::Test(Piece& piece) {
    const auto path = context_->Pathfinder()->HasPath(piece.CachedPosition(),
                                                      context_->AreaAccessController()->AvailiablePositions(), piece);
    path.Found ? OpenPiece(piece) : ClosePiece(piece, path.Blockers);
}

void PathfindLockerComponent::RecalcCacheOnPieceAdded(Piece& piece) {
    if (piece.PieceType() == PieceType::Fog) Test(piece);
}
void PathfindLockerComponent::ForceRecalculatePath(Piece& piece) { Test(piece); }

// Divides an area into regions. Trees separate regions, and each tree is a region of its own.
std::vector<std::shared_ptr<PathfindRegion>> PathfindLockerComponent::GetRegionsByPositions(const Cells& area) const {
    const auto& logic = *context_->BoardLogic();
    const auto is_tree = [&](BoardPosition p) {
        const auto* piece = logic.PieceAt(p);
        return piece && PieceType::Is(piece->PieceType(), PieceTypeFilter::Tree);
    };
    CellSet left(logic.Width(), logic.Height());
    Cells cells;
    const auto& ignored_lockers = context_->Pathfinder()->IgnoredLockers;
    for (auto p : area) {
        p = p.SetZ(BoardLayer::Piece);
        const auto* piece = logic.PieceAt(p);
        if ((piece && piece->PieceType() == PieceType::Fog) || logic.IsLockedCell(p, ignored_lockers)) continue;
        if (left.Add(p)) cells.push_back(p);
    }
    std::vector<std::shared_ptr<PathfindRegion>> regions;
    for (const auto& start : cells) {
        if (!left.Remove(start)) continue;
        const auto region = regions.emplace_back(std::make_shared<PathfindRegion>(*context_));
        if (is_tree(start)) {
            region->AddPosition(logic.PieceAt(start)->CachedPosition());
            continue;
        }
        Cells joined{start};
        for (std::size_t i = 0; i < joined.size(); ++i) {
            const auto at = joined[i];
            region->AddPosition(at);
            for (const auto next : {at.Left(), at.Up(), at.Right(), at.Down()})
                if (left.Has(next) && !is_tree(next)) {
                    left.Remove(next);
                    joined.push_back(next);
                }
        }
    }
    return regions;
}

void PathfindLockerComponent::OnAddComplete(const Cells& spawnArea) {
    for (auto& region : GetRegionsByPositions(spawnArea)) {
        if (region->RecalculateState()) {
            OpenRegion(*region);
            continue;
        }
        for (auto& piece : region->RegionPieces()) ClosePiece(*piece, region->BlockPathPieces());
        regions_.push_back(region);
    }
}

void PathfindLockerComponent::Close(const Cells& area) {
    for (const auto& cell : area)
        if (auto* piece = context_->BoardLogic()->PieceAt(cell)) ClosePiece(*piece, {});
}

void PathfindLockerComponent::RecalculateRegions() {
    const auto now = regions_;  // Loop over a copy, because callbacks may add regions when a path opens.
    for (auto& region : now) {
        if (region->RecalculateState()) {
            OpenRegion(*region);
            std::erase(regions_, region);
            continue;
        }
        // The region is still closed, but other pieces may block the way now.
        for (const auto& piece : region->RegionPieces())
            if (const auto closed = blocked_.find(piece->Id()); closed != blocked_.end())
                closed->second = region->BlockPathPieces();
    }
}

std::vector<std::shared_ptr<PathfindRegion>> PathfindLockerComponent::GetRegionsByPosition(
    BoardPosition position) const {
    std::vector<std::shared_ptr<PathfindRegion>> found;
    for (auto& region : regions_)
        if (region->Contains(position)) found.push_back(region);
    return found;
}

std::vector<Handle<Piece>> PathfindLockerComponent::CollectUnlockedEmptyCells() {
    auto pieces = std::exchange(unlocked_empty_, {});
    std::erase_if(pieces, [](auto& piece) { return !piece; });
    std::reverse(pieces.begin(), pieces.end());
    return pieces;
}

// Opens all fogs beside these cells, also across one cell of scenery.
void PathfindLockerComponent::OpenFogsAround(const Cells& cells) {
    const auto& logic = *context_->BoardLogic();
    const auto& scenery = context_->BoardDef()->Scenery;
    const auto open = [&](BoardPosition p) {
        auto* near = logic.PieceAt(p.SetZ(BoardLayer::Piece));
        if (near && near->PieceType() == PieceType::Fog) OpenPiece(*near);
    };
    for (const auto& cell : cells)
        for (const auto& beside : cell.Neighbors()) {
            open(beside);
            if (scenery.Has(beside))
                for (const auto& beyond : beside.Neighbors()) open(beyond);
        }
}

void PathfindLockerComponent::RecalcCacheOnPieceRemoved(int pieceType, const Cells& cells) {
    if (pieceType == PieceType::Fog) OpenFogsAround(cells);
    RecalculateRegions();
    const auto& type = PieceType::GetDefById(pieceType);
    if (!type.Is(PieceTypeFilter::Obstacle) || type.Is(PieceTypeFilter::Mobile)) return;
    context_->Events().Raise(RegionsChanged{});
}

void PathfindLockListenerComponent::OnRegisterEntity(ECSEntity& piece) { context_ = dynamic_cast<Piece*>(&piece); }

void PathfindLockListenerComponent::UpdatePathState(bool isHasPath) {
    if (!std::exchange(has_path_, isHasPath) && isHasPath)
        if (auto flyer = context_->Board()->BoardLogic()->PieceFlyer()) {
            const auto at = context_->CachedPosition();
            flyer->UpdateQuestsAboutPieces(*context_);
            flyer->FlyToCodex(*context_, at.X, at.Y, "Codex");
        }
    if (!isHasPath) OnOutOfReach();
}

void LockCellPieceBoardObserver::OnAddToBoard(BoardPosition position, Piece& context) {
    context.Board()->BoardLogic()->LockCell(position, *this);
}
void LockCellPieceBoardObserver::OnRemoveFromBoard(BoardPosition position, Piece& context) {
    context.Board()->BoardLogic()->UnlockCell(position, *this);
}
