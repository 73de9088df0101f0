// On islands of events: the way home, with a mark when something waits for the player there.
#include "core/currency.h"
#include "core/localization.h"
#include "economy/energy.h"
#include "engine/scene/moves.h"
#include "engine/ui/label.h"
#include "fields/travel.h"
#include "profile/field_names.h"
#include "trade/market.h"
#include "ui/ui_manager.h"
#include "ui/warning_mark.h"

namespace {
class HomeButton : public Behaviour {
public:
    static void Describe(Fields<HomeButton>& f) {
        f.Bind("face/label", &HomeButton::label_).Bind("face/star/levelLabel", &HomeButton::level_);
        f.Bind("face/exclamationMark", &HomeButton::mark_);
    }
    void OnCreated() override {
        Where()->Get<Button>()->OnClick.Connect(this, [] {
            const auto travel = TravelService::Current();
            if (travel && !UIService::Current()->IsAnyOpen()) travel->To(std::string(GameFieldNames::MAIN_FIELD_NAME));
        });
    }
    void OnEnabled() override {
        label_->SetText(LocalizationService::Get("window.main.mainGame"));
        level_->SetText(std::to_string(CurrencyHelper::Balance(Currency::Level)));
        Tween::Kill(this);
        Tween(this).Call([this] { Refresh(); }).Wait(1).Loop();
    }
    void OnDisabled() override { Tween::Kill(this); }

private:
    void Refresh() {
        const auto market = GameData<MarketDataManager>();
        mark_->Show(EnergyComponent::IsFullByNow(Currency::Energy) || (market && market->IsAnythingFree()));
    }
    Handle<Label> label_, level_;
    Handle<WarningMark> mark_;
};
const InTemplates<HomeButton> registered("HomeButton");
}  // namespace
