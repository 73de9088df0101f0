// Observers are notified when their piece is added to the board, moved or removed. Most are also components of the
// piece. They are called in the order in which they were added.
#pragma once
#include <memory>
#include <vector>
#include "core/board_position.h"
#include "core/entity.h"

class Piece;

class IPieceBoardObserver {
public:
    virtual ~IPieceBoardObserver() = default;
    virtual void OnAddToBoard(BoardPosition /*position*/, Piece& /*context*/) {}
    virtual void OnMovedFromToStart(BoardPosition /*from*/, BoardPosition /*to*/, Piece& /*context*/) {}
    virtual void OnMovedFromToFinish(BoardPosition /*from*/, BoardPosition /*to*/, Piece& /*context*/) {}
    virtual void OnRemoveFromBoard(BoardPosition /*position*/, Piece& /*context*/) {}
};

// The observers of one piece. The board notifies this component, which notifies all observers, including those that are
// added during the call.
class PieceBoardObserversComponent : public Component<PieceBoardObserversComponent> {
public:
    void RegisterObserver(std::shared_ptr<IPieceBoardObserver> observer) { observers_.push_back(std::move(observer)); }

    void OnAddToBoard(BoardPosition position);
    void OnMovedFromToStart(BoardPosition from, BoardPosition to);
    void OnMovedFromToFinish(BoardPosition from, BoardPosition to);
    void OnRemoveFromBoard(BoardPosition position);

    void OnRegisterEntity(ECSEntity& entity) override;

private:
    Handle<Piece> context_;
    std::vector<std::shared_ptr<IPieceBoardObserver>> observers_;
};
