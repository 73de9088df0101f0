#include "world/treasures/holder.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "core/localization.h"
#include "pieces/match_action_builder.h"
#include "pieces/match_definition.h"
#include "views/view_definition.h"
#include "world/taps.h"

bool HolderLifeComponent::IsTopParcel() const {
    const int type = GetPiece()->PieceType();
    return GetPiece()->Board()->BoardLogic()->GetComponent<MatchDefinitionComponent>()->GetLast(type) == type;
}

std::string HolderLifeComponent::Message() const { return LocalizationService::Get("gameboard.bubble.message.holder"); }

void HolderLifeComponent::OnRewardsDropped(bool all) {
    ObstacleLifeComponent::OnRewardsDropped(all);
    if (!all || !IsDead() || IsTopParcel()) return;
    const auto board = GetPiece()->Board();
    const auto merge = board->BoardLogic()->GetComponent<MatchActionBuilderComponent>()->GetMatchAction(
        {Cell()}, GetPiece()->PieceType(), Cell());
    if (merge) board->ActionExecutor()->PerformAction(merge);
}

namespace {
class HolderBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<HolderLifeComponent>());
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(
            std::vector{Taps::OpenBubble(ViewType::ObstacleBubble), Taps::SpawnRewards()}, 0, Taps::IsReadyToWork));
        return piece;
    }
    void AddMatchableComponent(Piece&) const override {}
};
}  // namespace

void AddHolders(PieceBuilders& builders) {
    for (const int type : PieceType::GetIdsByFilter(PieceTypeFilter::Holder | PieceTypeFilter::Obstacle))
        builders[type] = std::make_shared<HolderBuilder>();
}
