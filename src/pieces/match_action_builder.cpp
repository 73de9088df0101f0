#include "pieces/match_action_builder.h"
#include <algorithm>
#include "board/board_logic.h"
#include "pieces/field_finder.h"
#include "pieces/match_definition.h"

void MatchActionBuilderComponent::OnRegisterEntity(ECSEntity& entity) {
    context_ = dynamic_cast<BoardLogicComponent*>(&entity);
}

void MatchActionBuilderComponent::RegisterBuilder(const std::shared_ptr<IMatchActionBuilder>& builder) {
    for (const int type : builder->GetKeys()) builders_.try_emplace(type, builder);
}
IMatchActionBuilder& MatchActionBuilderComponent::For(int pieceType) const {
    const auto found = builders_.find(pieceType);
    return found == builders_.end() ? *default_ : *found->second;
}
int MatchActionBuilderComponent::FindDropField(BoardPosition from, BoardPosition to, Cells& field) const {
    const auto& finder = *context_->GetComponent<FieldFinderComponent>();
    // The cells of the merge begin with `from`, even if the dragged piece is of another type, such as a wishing orb.
    // The search doesn't go through this cell.
    field = {from};
    if (const auto dragged = context_->GetPieceAt(from); dragged && context_->IsEmpty(to)) {
        if (!finder.PieceIsCorrect(dragged->PieceType(), from)) return -1;
        for (const auto& beside : to.Neighbors())
            if (finder.PieceIsCorrect(dragged->PieceType(), beside))
                finder.FindField(dragged->PieceType(), beside, field);
        return dragged->PieceType();
    }
    const int type = finder.Find(to, field);
    if (type == -1 || !from.IsNeighbor(to) || !finder.PieceIsCorrect(type, from) || CheckMatch(field, type, to).merges)
        return type;
    Cells both(field.begin() + 1, field.end());
    finder.FindField(type, from, both);
    const auto dragged = std::ranges::find(both, from);
    if (dragged == both.end()) return type;  // Happens if another action has locked `from`.
    std::swap(both.front(), *dragged);
    if (CheckMatch(both, type, to).merges) field = std::move(both);
    return type;
}
MatchCheck MatchActionBuilderComponent::CheckMatch(const Cells& matchField, int pieceType,
                                                   BoardPosition position) const {
    return For(pieceType).Check(*context_->GetComponent<MatchDefinitionComponent>(), matchField, pieceType, position);
}
std::shared_ptr<IBoardAction> MatchActionBuilderComponent::GetMatchAction(const Cells& matchField, int pieceType,
                                                                          BoardPosition position) const {
    return For(pieceType).Build(*context_->GetComponent<MatchDefinitionComponent>(), matchField, pieceType, position);
}
