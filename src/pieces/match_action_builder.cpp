#include "pieces/match_action_builder.h"
#include "board/board_logic.h"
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
MatchCheck MatchActionBuilderComponent::CheckMatch(const Cells& matchField, int pieceType,
                                                   BoardPosition position) const {
    return For(pieceType).Check(*context_->GetComponent<MatchDefinitionComponent>(), matchField, pieceType, position);
}
std::shared_ptr<IBoardAction> MatchActionBuilderComponent::GetMatchAction(const Cells& matchField, int pieceType,
                                                                          BoardPosition position) const {
    return For(pieceType).Build(*context_->GetComponent<MatchDefinitionComponent>(), matchField, pieceType, position);
}
