#include "trade/customer_view.h"
#include "engine/system/random.h"

static const InTemplates<CustomerPieceView, PieceBoardElementView> view("CustomerPieceView");

constexpr double kRest = 0.5;  // seconds between two pastimes

void CustomerPieceView::Describe(Fields<CustomerPieceView>& f) { f.Field("pastimes", &CustomerPieceView::pastimes_); }
void CustomerPieceView::OnCreated() {
    PieceBoardElementView::OnCreated();
    Moves().OnEnter.Connect(this, &CustomerPieceView::OnState);
}
void CustomerPieceView::OnState(const std::string& state) {
    Tween::Kill(&Moves());
    if (state != "Idle" || pastimes_.empty()) return;
    Tween(this).Tagged(&Moves()).Wait(kRest).Call([this] {
        Moves().Play(pastimes_[static_cast<std::size_t>(Random::Shared().Below(static_cast<int>(pastimes_.size())))]);
    });
}
void CustomerPieceView::ToggleLockView(bool enabled) {
    PieceBoardElementView::ToggleLockView(enabled);
    Moves().runs = !enabled;  // out of reach he stands still
}
void CustomerPieceView::StartRewardAnimation() { Moves().Play("Reward"); }
