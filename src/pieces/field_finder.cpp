#include "pieces/field_finder.h"
#include <algorithm>
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "engine/base/holds.h"
#include "pieces/matchable_piece.h"

void FieldFinderComponent::OnRegisterEntity(ECSEntity& entity) {
    context_ = dynamic_cast<BoardLogicComponent*>(&entity);
}

bool FieldFinderComponent::PieceIsCorrect(int type, BoardPosition point) const {
    const auto* piece = context_->PieceAt(point);
    if (!piece || piece->PieceType() != type) return false;
    const auto matchable = piece->GetComponent<MatchablePieceComponent>();
    return !matchable || matchable->IsMatchable();
}

bool FieldFinderComponent::IsLandingAt(BoardPosition point) const {
    return context_->IsLockedCell(point) && !context_->IsLockedCell(point, Landings);
}

int FieldFinderComponent::Find(BoardPosition point, Cells& field, bool ignoreLock) const {
    if (!ignoreLock && context_->IsLockedCell(point)) return -1;
    const auto* piece = context_->PieceAt(point);
    if (!piece || !PieceIsCorrect(piece->PieceType(), point)) return -1;
    FindField(piece->PieceType(), point, field, ignoreLock);
    return piece->PieceType();
}

// Depth-first search in a fixed order, without recursion, since a merge field may be as large as the board.
void FieldFinderComponent::FindField(int type, BoardPosition point, Cells& field, bool ignoreLock) const {
    std::vector<bool> known(static_cast<std::size_t>(context_->Width() * context_->Height()));
    const auto mark = [&](BoardPosition p) { return known[static_cast<std::size_t>(p.X * context_->Height() + p.Y)]; };
    for (const auto& p : field)
        if (context_->IsPointValid(p)) mark(p) = true;
    Cells open{point};
    while (!open.empty()) {
        const auto p = open.back();
        open.pop_back();
        if (!context_->IsPointValid(p) || mark(p)) continue;
        if (p != point && !PieceIsCorrect(type, p)) continue;
        if (!ignoreLock && context_->IsLockedCell(p, Drops)) continue;
        mark(p) = true;
        field.push_back(p);
        if (Holds(ExtraNeighbours, p)) open.insert(open.end(), ExtraNeighbours.begin(), ExtraNeighbours.end());
        // The search continues with the last cell of this list, so it goes left first.
        for (const auto& next : {p.Down(), p.Up(), p.Right(), p.Left()}) open.push_back(next);
    }
}

Cells FieldFinderComponent::FindWhere(const std::function<bool(BoardPosition, const BoardLogicComponent&)>& predicate,
                                      bool checkLock) const {
    Cells found;
    for (int x = 0; x < context_->Width(); ++x)
        for (int y = 0; y < context_->Height(); ++y) {
            const BoardPosition p{x, y, BoardLayer::Piece};
            if (!(checkLock && context_->IsLockedCell(p)) && predicate(p, *context_)) found.push_back(p);
        }
    return found;
}
