#include "world/rewards_bubble.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "engine/scene/animator.h"
#include "engine/scene/fields.h"
#include "engine/system/random.h"
#include "pieces/touch_reaction.h"
#include "world/life.h"
#include "world/rewards_store.h"

static const InTemplates<RewardsBubbleView, UIBoardView> registered("RewardsBubbleView");

void RewardsBubbleView::Describe(Fields<RewardsBubbleView>& f) {
    f.Bind("#back", &RewardsBubbleView::back_).Bind("#icon", &RewardsBubbleView::icon_);
    f.Handler("OnClick", &RewardsBubbleView::OnClick);
}

void RewardsBubbleView::Init(Piece& piece) {
    UIBoardView::Init(piece);
    defaultPriority = 11;
    SetPriority(defaultPriority);
    const auto& type = PieceType::GetDefById(piece.PieceType());
    // Fallow beds need the bubble: their picture shows no fruit.
    const bool fallow = type.Is(PieceTypeFilter::Obstacle);
    const bool ripe = type.Is(PieceTypeFilter::Garden) && !fallow && piece.GetComponent<LifeComponent>();
    back_->Owner()->Parent()->SetActive(!ripe);  // Hides the bubble of a ripe bed: the bed's picture shows the fruit.
    Owner()->box->catches = !ripe;               // The hidden bubble lets touches through.
    if (const auto store = piece.GetComponent<RewardsStoreComponent>()) UpdateIcon(store->Icon());
}
void RewardsBubbleView::UpdateIcon(const std::string& icon) { icon_->SetSprite(icon); }

void RewardsBubbleView::UpdateView() {
    const auto store = Context ? Context->GetComponent<RewardsStoreComponent>() : nullptr;
    back_->SetColor(store && store->IsHighlight() ? Color{1, 0.78F, 0.74F, 1} : Color{});
}

void RewardsBubbleView::OnClick() {
    if (!Context || Context->Board()->BoardLogic()->IsLockedCell(Context->CachedPosition())) return;
    if (const auto tap = Context->GetComponent<TouchReactionComponent>()) tap->Touch(Context->CachedPosition());
}
