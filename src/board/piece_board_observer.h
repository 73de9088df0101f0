// How a piece learns that it arrived on the board, moves or leaves.
// An observer is a component of the piece as well; the board tells them in the order in which they were added.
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

// The one that the board calls. Observers added during a call are told of it too.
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
