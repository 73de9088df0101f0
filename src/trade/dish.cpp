#include "trade/dish.h"
#include "board/piece_type.h"
#include "core/haptic_feedback.h"
#include "render/queued_camera.h"
#include "trade/orders.h"
#include "views/view_definition.h"
#include "world/taps.h"

void OrderPieceComponent::OnRegisterEntity(ECSEntity& piece) {
    piece_ = dynamic_cast<Piece*>(&piece);
    Rewards = piece.Add<RewardsStoreComponent>(this, true);
}
IRewardsSource::Pieces OrderPieceComponent::GetRewards() {
    Pieces pieces;
    const auto orders = GameData<OrdersDataManager>();
    const auto* recipe = orders ? orders->GetOrderDef(PieceType::Parse(piece_->PieceType())) : nullptr;
    if (recipe)
        for (const auto& [name, amount] : recipe->Rewards)
            if (const int type = PieceType::Parse(name); type != PieceType::None) pieces[type] += amount;
    return pieces;
}
void OrderPieceComponent::OnRewardsPlaced(const std::vector<BoardPosition>& where) { QueuedCamera::ShowRewards(where); }

namespace {
Tap Unwrap() {
    return {[](Piece& piece) {
        const auto store = piece.GetComponent<RewardsStoreComponent>();
        if (!store || store->IsHighlight() || store->IsScatter()) return false;
        if (store->Rewards().empty() && piece.GetComponent<OrderPieceComponent>()->GetRewards().empty())
            return false;  // If the current tables lack the recipe, keep the dish.
        store->FullDrop();
        HapticFeedback::TapToPieceOrder();
        return store->IsScatter();
    }};
}

class DishPieceBuilder : public SimplePieceBuilder {
    std::shared_ptr<Piece> Build(int type, BoardController& board) const override {
        auto piece = SimplePieceBuilder::Build(type, board);
        ViewDefinitionComponent::Of(*piece);
        AddObserver(*piece, New<OrderPieceComponent>());
        piece->RegisterComponent<TouchReactionComponent>(New<PieceTap>(std::vector{Unwrap(), Taps::SpawnRewards()}));
        return piece;
    }
    void AddMatchableComponent(Piece&) const override {}
};
}  // namespace

void AddDishes(PieceBuilders& builders) {
    const auto dish = std::make_shared<DishPieceBuilder>();
    for (const int type : PieceType::GetIdsByFilter(PieceTypeFilter::OrderPiece)) builders[type] = dish;
}
