#include "board/piece_positions_cache.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/multicellular_piece_board_observer.h"
#include "board/pathfind_locker.h"
#include "engine/system/random.h"

void PiecePositionsCacheComponent::OnRegisterEntity(ECSEntity& boardLogic) {
    context_ = dynamic_cast<BoardLogicComponent*>(&boardLogic);
}

void PiecePositionsCacheComponent::AddPosition(int pieceType, BoardPosition position) {
    if (pieceType == PieceType::None || pieceType == PieceType::Empty) return;
    cache_[pieceType].push_back(position);
    context_->Board()->Events().Raise(PiecePositionChanged{pieceType});
}

void PiecePositionsCacheComponent::RemovePosition(int pieceType, BoardPosition position) {
    const auto positions = cache_.find(pieceType);
    if (positions == cache_.end()) return;
    const auto found = std::find(positions->second.begin(), positions->second.end(), position);
    if (found == positions->second.end()) return;
    positions->second.erase(found);
    context_->Board()->Events().Raise(PiecePositionChanged{pieceType});
}

int PiecePositionsCacheComponent::GetCountByType(int pieceType) const {
    const auto positions = cache_.find(pieceType);
    return positions == cache_.end() ? 0 : static_cast<int>(positions->second.size());
}

int PiecePositionsCacheComponent::GetCountByTypes(const std::vector<int>& pieceTypes) const {
    int count = 0;
    for (const int type : pieceTypes) count += GetCountByType(type);
    return count;
}

Cells PiecePositionsCacheComponent::GetPiecePositionsByType(int pieceType) const {
    const auto positions = cache_.find(pieceType);
    return positions == cache_.end() ? Cells() : positions->second;
}

Cells PiecePositionsCacheComponent::GetPiecePositionsByFilter(PieceTypeFilter filter, PieceTypeFilter exclude) const {
    std::vector<int> types;
    for (const auto& [type, positions] : cache_)
        if (PieceType::Is(type, filter) && Bits(PieceType::GetDefById(type).Filter & exclude) == 0)
            types.push_back(type);
    std::sort(types.begin(), types.end());
    Cells all;
    for (const int type : types) {
        const auto& positions = cache_.at(type);
        all.insert(all.end(), positions.begin(), positions.end());
    }
    return all;
}

Cells PiecePositionsCacheComponent::OnlyUnlocked(Cells positions) const {
    const auto locker = context_->Board()->PathfindLocker();
    std::erase_if(positions, [&](BoardPosition p) {
        const auto* piece = context_->PieceAt(p);
        return !piece || !locker->HasPath(*piece);
    });
    return positions;
}

Cells PiecePositionsCacheComponent::GetUnlockedPiecePositionsByType(int pieceType) const {
    return OnlyUnlocked(GetPiecePositionsByType(pieceType));
}

Cells PiecePositionsCacheComponent::GetUnlockedPiecePositionsByFilter(PieceTypeFilter filter,
                                                                      PieceTypeFilter exclude) const {
    return OnlyUnlocked(GetPiecePositionsByFilter(filter, exclude));
}

Cells PiecePositionsCacheComponent::GetNearestByType(int pieceType, BoardPosition from, std::size_t amount,
                                                     bool isCheckLock) const {
    auto positions = GetPiecePositionsByType(pieceType);
    if (isCheckLock) std::erase_if(positions, [this](BoardPosition p) { return context_->IsLockedCell(p); });
    return from.GetImmediate(std::move(positions), {}, amount);
}

Cells PiecePositionsCacheComponent::GetUnlockedNearestByType(int pieceType, BoardPosition from,
                                                             std::size_t amount) const {
    return from.GetImmediate(GetUnlockedPiecePositionsByType(pieceType), {}, amount);
}

Cells PiecePositionsCacheComponent::GetUnlockedNearestByFilter(PieceTypeFilter filter, PieceTypeFilter exclude,
                                                               BoardPosition from, std::size_t amount) const {
    return from.GetImmediate(GetUnlockedPiecePositionsByFilter(filter, exclude), {}, amount);
}

namespace {
Cells PickRandom(Cells positions, std::size_t count) {
    Random::Shared().Shuffle(positions);
    if (positions.size() > count) positions.resize(count);
    return positions;
}

void Arrive(BoardPosition position, Piece& piece) {
    const auto logic = piece.Board()->BoardLogic();
    const auto finder = logic->EmptyCellsFinder();
    for (const auto& p : piece.FootprintAt(position)) finder->RemoveEmpty(p);
    logic->PositionsCache()->AddPosition(piece.PieceType(), position);
}

void Leave(BoardPosition position, Piece& piece) {
    const auto logic = piece.Board()->BoardLogic();
    const auto finder = logic->EmptyCellsFinder();
    for (const auto& p : piece.FootprintAt(position)) finder->AddEmpty(p);
    logic->PositionsCache()->RemovePosition(piece.PieceType(), position);
}
}  // namespace

Cells PiecePositionsCacheComponent::GetRandomPositions(int pieceType, std::size_t count) const {
    return PickRandom(GetPiecePositionsByType(pieceType), count);
}

Cells PiecePositionsCacheComponent::GetRandomPositions(PieceTypeFilter filter, std::size_t count) const {
    return PickRandom(GetPiecePositionsByFilter(filter), count);
}

void CachedPiecePositionComponent::OnAddToBoard(BoardPosition position, Piece& context) {
    context.SetCachedPosition(position);
    Arrive(position, context);
    if (auto locker = context.Board()->PathfindLocker()) locker->CloseOnClosedGround(context);
}

void CachedPiecePositionComponent::OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& context) {
    context.SetCachedPosition(to);
    Leave(from, context);
    Arrive(to, context);
}

void CachedPiecePositionComponent::OnRemoveFromBoard(BoardPosition position, Piece& context) {
    Leave(position, context);
    if (auto locker = context.Board()->PathfindLocker()) locker->RemoveFromCache(context);
}
