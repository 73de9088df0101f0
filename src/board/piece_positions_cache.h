// Lists the cells of all pieces by type, so that no search has to scan the board. An observer on each piece updates the
// lists. A piece that covers several cells is listed once, with its anchor. "Unlocked" in a name means that a path
// leads to the piece.
#pragma once
#include "board/piece_board_observer.h"
#include "board/piece_type.h"
#include "core/board_position.h"
#include "core/entity.h"
#include "engine/base/ordered_map.h"

class BoardLogicComponent;

class PiecePositionsCacheComponent : public Component<PiecePositionsCacheComponent> {
public:
    const OrderedMap<int, Cells>& Cache() const { return cache_; }
    void AddPosition(int pieceType, BoardPosition position);
    void RemovePosition(int pieceType, BoardPosition position);

    int GetCountByType(int pieceType) const;
    int GetCountByTypes(const std::vector<int>& pieceTypes) const;

    Cells GetPiecePositionsByType(int pieceType) const;
    Cells GetPiecePositionsByFilter(PieceTypeFilter filter, PieceTypeFilter exclude = PieceTypeFilter::Default) const;
    Cells GetUnlockedPiecePositionsByType(int pieceType) const;
    Cells GetUnlockedPiecePositionsByFilter(PieceTypeFilter filter,
                                            PieceTypeFilter exclude = PieceTypeFilter::Default) const;

    // Nearest first. `isCheckLock`: leave out locked cells.
    Cells GetNearestByType(int pieceType, BoardPosition from, std::size_t amount, bool isCheckLock) const;
    Cells GetUnlockedNearestByType(int pieceType, BoardPosition from, std::size_t amount) const;
    Cells GetUnlockedNearestByFilter(PieceTypeFilter filter, PieceTypeFilter exclude, BoardPosition from,
                                     std::size_t amount) const;

    Cells GetRandomPositions(int pieceType, std::size_t count) const;
    Cells GetRandomPositions(PieceTypeFilter filter, std::size_t count) const;

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    Cells OnlyUnlocked(Cells positions) const;
    Handle<BoardLogicComponent> context_;
    OrderedMap<int, Cells> cache_;
};

// Observer of each piece. Updates the piece's position, the lists of PiecePositionsCacheComponent and the list of free
// cells, before all other observers of the piece are notified.
class CachedPiecePositionComponent : public Component<CachedPiecePositionComponent>, public IPieceBoardObserver {
public:
    void OnAddToBoard(BoardPosition position, Piece& context) override;
    void OnMovedFromToFinish(BoardPosition from, BoardPosition to, Piece& context) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;
};
