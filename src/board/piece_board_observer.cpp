#include "board/piece_board_observer.h"
#include "board/piece.h"

void PieceBoardObserversComponent::OnRegisterEntity(ECSEntity& entity) { context_ = dynamic_cast<Piece*>(&entity); }

void PieceBoardObserversComponent::OnAddToBoard(BoardPosition p) {
    for (std::size_t i = 0; i < observers_.size(); ++i) observers_[i]->OnAddToBoard(p, *context_);
}
void PieceBoardObserversComponent::OnMovedFromToStart(BoardPosition from, BoardPosition to) {
    for (std::size_t i = 0; i < observers_.size(); ++i) observers_[i]->OnMovedFromToStart(from, to, *context_);
}
void PieceBoardObserversComponent::OnMovedFromToFinish(BoardPosition from, BoardPosition to) {
    for (std::size_t i = 0; i < observers_.size(); ++i) observers_[i]->OnMovedFromToFinish(from, to, *context_);
}
void PieceBoardObserversComponent::OnRemoveFromBoard(BoardPosition p) {
    for (std::size_t i = 0; i < observers_.size(); ++i) observers_[i]->OnRemoveFromBoard(p, *context_);
}
