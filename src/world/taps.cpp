#include "world/taps.h"
#include "board/board_controller.h"
#include "board/board_events.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/localization.h"
#include "economy/timer_price.h"
#include "ui/hint_line.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/life.h"
#include "world/skip_timer.h"

void PieceTap::OnRegisterEntity(ECSEntity& piece) {
    piece_ = dynamic_cast<Piece*>(&piece);
    Add<LockerComponent>();
}

bool PieceTap::Touch(BoardPosition) {
    if (Locker()->IsLocked()) return false;
    const auto piece = Share(piece_.Get());
    piece->Board()->Events().Raise(ClosePieceUI{piece->CachedPosition()});
    if (condition_ && !condition_(*piece)) return false;
    const auto open = std::ranges::find_if(taps_, [&](auto& tap) { return tap.IsViewShow(*piece); });
    return (open == taps_.end() ? taps_.at(main_) : *open).Make(*piece);
}

namespace {
Handle<UIBoardView> Shown(Piece& piece, ViewType type) {
    const auto views = piece.GetComponent<ViewDefinitionComponent>();
    const auto view = views ? views->GetView<UIBoardView>(type) : nullptr;
    return view && view->IsShow() ? view : nullptr;
}
bool Shows(Piece& piece, ViewType type) { return bool(Shown(piece, type)); }
bool IsOpening(UIBoardView& bubble) { return bubble.IsShow() && !bubble.GetViewTransform().interactive; }
}  // namespace

RewardsTap::RewardsTap() : PieceTap({Taps::SpawnRewards()}) {}
bool RewardsTap::IsIdle() const {
    const auto store = piece_ ? piece_->GetComponent<RewardsStoreComponent>() : nullptr;
    return !store || !store->IsComplete();
}

void Taps::OpenOrClose(UIBoardView& bubble) {
    if (IsOpening(bubble)) return;
    bubble.Change(!bubble.IsShow());
    if (bubble.IsShow()) bubble.FitToScreen();
}

Tap Taps::OpenBubble(ViewType type) {
    return {[type](Piece& piece) {
                const auto view = ViewDefinitionComponent::Of(piece).AddView(type);
                if (!view) return false;
                OpenOrClose(*view);
                return true;
            },
            [type](Piece& piece) { return Shows(piece, type); }};
}

Tap Taps::SpawnRewards() {
    return {[](Piece& piece) {
                const auto store = piece.GetComponent<RewardsStoreComponent>();
                if (store && store->IsComplete()) {
                    store->GetInBubble();
                    return true;
                }
                if (store) HintLine::AddError("message.error.notComplete");
                return false;
            },
            [](Piece& piece) { return Shows(piece, ViewType::RewardsBubble); }};
}

Tap Taps::Building() {
    return {[](Piece& piece) {
                const auto building = piece.GetComponent<PieceStateComponent>();
                if (!building) return false;
                if (building->State() != BuildingState::InProgress) {
                    // While the bubble is still opening, ignore the second tap of a double tap. On mines and event
                    // islands, the bubble is a ViewType::Bubble.
                    for (const auto type : {ViewType::BuildingBubble, ViewType::Bubble})
                        if (const auto question = Shown(piece, type); question && IsOpening(*question)) return true;
                    building->OnChange();
                    return true;
                }
                building->OfferToSkip();
                return false;
            },
            [](Piece&) { return true; }};
}

void Taps::Ask(Piece& piece, const std::string& text, const std::string& button, Later<Piece&> onClick) {
    const Handle<BubbleView> bubble =
        dynamic_cast<BubbleView*>(ViewDefinitionComponent::Of(piece).AddView(ViewType::Bubble).Get());
    if (!bubble) return;
    if (!bubble->IsShow())
        bubble->SetData(text, button, {bubble.Get(), [bubble, onClick = std::move(onClick)](Piece& tapped) {
                                           bubble->Change(false);
                                           onClick(tapped);
                                       }});
    OpenOrClose(*bubble);
}
void Taps::Say(Piece& piece, const std::string& text) {
    Ask(piece, text, LocalizationService::Get("common.button.ok"), {});
}

bool Taps::IsReadyToWork(Piece& piece) {
    const auto life = piece.GetComponent<WorkplaceLifeComponent>();
    if (!life) return true;
    const auto& work = *life->TimerWork;
    if (!work.IsStarted)
        return !(life->TimerCooldown && life->TimerCooldown->IsStarted && life->TimerCooldown->IsPaused);
    if (work.IsPaused || life->IsHideTimer()) return false;
    if (TimerPrice::IsFree(work)) TimerPrice::FastComplete(*life->TimerWork, {}, {});
    else {
        SkipTimerOffer offer{life->TimerWork, LocalizationService::Get("window.timerComplete.message.default"),
                             life->AnalyticsLocation(), PieceType::Parse(piece.PieceType())};
        if (work.IsCanceled) offer.OnCancel = {life.Get(), &WorkplaceLifeComponent::Cancel};
        offer.Show();
    }
    return false;
}
