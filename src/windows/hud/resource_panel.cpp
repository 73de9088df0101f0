#include "windows/hud/resource_panel.h"
#include "board/first_board.h"
#include "core/game_time.h"
#include "core/lessons.h"
#include "economy/energy.h"
#include "economy/store.h"
#include "economy/workers.h"
#include "engine/scene/moves.h"
#include "trade/lottery.h"
#include "trade/market_logic.h"
#include "ui/hint_line.h"
#include "ui/ui_manager.h"
#include "ui/warning_mark.h"

static const InTemplates<ResourcePanel> registered("ResourcePanel");

namespace {
bool Runs(const Handle<TimerComponent>& timer) { return timer && timer->IsExecuteable(); }

std::string Digits(int number, std::string_view color = {}) {
    const std::string text = std::to_string(std::max(0, number));
    return "<mspace=0.588em>" + (color.empty() ? text : "<color=#" + std::string(color) + ">" + text + "</color>") +
           "</mspace>";
}
}  // namespace

void ResourcePanel::Describe(Fields<ResourcePanel>& f) {
    f.Field("currency", &ResourcePanel::currency_).Field("limit", &ResourcePanel::limit_);
    f.Field("shop", &ResourcePanel::shop_).Field("for_money", &ResourcePanel::for_money_);
    f.Bind("label", &ResourcePanel::label_).Bind("icon", &ResourcePanel::icon_);
    f.BindIfAny("button", &ResourcePanel::plus_);
}

void ResourcePanel::OnCreated() {
    if (auto* button = Owner()->Get<Button>()) button->OnClick.Connect(this, &ResourcePanel::OnTap);
}
void ResourcePanel::OnEnabled() {
    sold_ = !shop_.empty() && UIService::Current() && UIService::Current()->Exists(shop_) &&
            (!for_money_ || StoreService::Current());
    ShowPlus(true);
    if (const auto purse = PurseService::Current())
        changes_ = purse->OnShownChanged.Connect(this, &ResourcePanel::OnChanged);
    Write();
}

void ResourcePanel::ShowPlus(bool visible) const {
    if (plus_) plus_->Owner()->SetActive(visible && sold_);
}
void ResourcePanel::OnTap() {
    if (UIService::Current()->IsAnyOpen()) return;
    if (plus_ && plus_->Owner()->IsOn()) OpenShop();
    else HintLine::AddError("panel.about." + currency_);
}
void ResourcePanel::OpenShop() {
    if (const auto shops = ShopsService::Current()) shops->Offer({currency_, 0}, {});
}

ResourcePanel::Amounts ResourcePanel::Now() const {
    const auto purse = PurseService::Current();
    return purse ? Amounts{purse->Shown(currency_), limit_.empty() ? 0 : purse->Shown(limit_)} : Amounts{};
}
void ResourcePanel::Write() {
    Tween::Kill(this);
    icon_->Owner()->SetScale({1, 1, 1});
    shown_ = target_ = Now();
    label_->SetText(Text(shown_.balance, shown_.limit));
}
// Starts the animation at the previous balance, even if the panel doesn't show that number yet. Otherwise the number
// could rise after a payment.
void ResourcePanel::OnChanged(std::string_view currency) {
    if (currency != currency_ && currency != limit_) return;
    const Amounts from = std::exchange(target_, Now());
    if (from == target_) return;
    Tween::Kill(this);
    Tween(this)
        .Append(::Count(0.F, 1.F, 0.5,
                        [this, from](float k) {
                            shown_ = {Lerp(from.balance, target_.balance, k), Lerp(from.limit, target_.limit, k)};
                            label_->SetText(Text(shown_.balance, shown_.limit));
                        }))
        .Insert(0, ScaleTo(icon_->Owner(), 1.2, 0.3))
        .Insert(0.3, ScaleTo(icon_->Owner(), 1, 0.3))
        .Ease(Ease::OutSine);
}
std::string ResourcePanel::Text(int amount, int limit) const {
    if (limit_.empty()) return Digits(amount);
    return Digits(amount, amount <= 0      ? "FE4704"
                          : limit < amount ? "00D46C"
                                           : "FFFFFF") +
           "/" + Digits(limit, LimitColor());
}

namespace {
// The energy panel. Shows an infinity sign instead of the number while work costs no energy, and a mark while the
// player can get free energy.
class EnergyPanel : public ResourcePanel {
public:
    static void Describe(Fields<EnergyPanel>& f) {
        f.Bind("infinityIcon", &EnergyPanel::endless_).Bind("mark", &EnergyPanel::mark_);
    }
    void OnEnabled() override {
        const auto energy = BoardPart<EnergyComponent>();
        infinity_ = energy ? energy->Infinity : nullptr;
        if (infinity_) {
            start_ = infinity_->OnStart.Connect(this, [this] { Write(); });
            end_ = infinity_->OnComplete.Connect(this, [this] { Write(); });
        }
        market_ = BoardPart<MarketLogicComponent>();
        free_.clear();
        if (market_ && market_->ClaimEnergyTimer)  // The timer is null while the board is destroyed.
            for (auto* signal : {&market_->ClaimEnergyTimer->OnStart, &market_->ClaimEnergyTimer->OnStop,
                                 &market_->ClaimEnergyTimer->OnComplete})
                free_.push_back(signal->Connect(this, &EnergyPanel::UpdateMark));
        ResourcePanel::OnEnabled();
    }

protected:
    std::string Text(int amount, int limit) const override {
        const bool endless = Runs(infinity_);
        endless_->SetActive(endless);
        ShowPlus(!endless);
        UpdateMark();
        return endless ? "" : ResourcePanel::Text(amount, limit);
    }

private:
    void UpdateMark() const {
        mark_->Show(market_ && market_->IsFreeEnergyThere() && !Runs(infinity_) &&
                    UIService::Current()->Exists(EnergyLottery::kWindow) &&
                    (TutorialProgressService::IsUnderWay(Lesson::Lottery) ||
                     TutorialProgressService::IsCompeted(Lesson::Lottery)));
    }
    Handle<SceneObject> endless_;
    Handle<WarningMark> mark_;
    Handle<MarketLogicComponent> market_;
    std::vector<Connection> free_;
    Handle<TimerComponent> infinity_;
    Connection start_, end_;
};
const InTemplates<EnergyPanel, ResourcePanel> energy_panel("EnergyPanel");

// The builders' panel. Shows the limit in blue while the player has an extra builder.
class BuilderPanel : public ResourcePanel {
public:
    static void Describe(Fields<BuilderPanel>&) {}

protected:
    static bool IsExtraHere() {
        const auto workers = BoardPart<WorkersComponent>();
        return workers && workers->Extra && workers->Extra->IsStarted;  // True even before the builder has arrived.
    }
    void OpenShop() override {
        if (const auto workers = BoardPart<WorkersComponent>())
            workers->OpenWindow(IsExtraHere() ? ExtraWorkerState::OnBoard : ExtraWorkerState::Purchase);
    }
    std::string_view LimitColor() const override { return IsExtraHere() ? "8CD2FF" : ""; }
};
const InTemplates<BuilderPanel, ResourcePanel> builder_panel("BuilderPanel");

// Shows the remaining time of a timer below the panel for energy or builders. Hidden if no such timer runs. The timers
// run until the next point of energy, until endless energy ends, or until the extra builder leaves.
class PanelTimer : public Behaviour {
public:
    enum class Of { Energy, Worker };
    static void Describe(Fields<PanelTimer>& f) {
        f.Field("worker", &PanelTimer::worker_).Field("ground", &PanelTimer::ground_);
        f.Bind("label", &PanelTimer::label_);
    }
    void OnEnabled() override {
        timers_.clear();
        connections_.clear();
        if (worker_) {
            if (const auto workers = BoardPart<WorkersComponent>()) timers_ = {workers->Extra};
        } else if (const auto energy = BoardPart<EnergyComponent>()) timers_ = {energy->Infinity, energy->Timer};
        for (const auto& timer : timers_)
            if (timer)
                for (auto* signal : {&timer->OnStart, &timer->OnTimeChanged, &timer->OnStop, &timer->OnComplete})
                    connections_.push_back(signal->Connect(this, &PanelTimer::Refresh));
        shows_ = false;
        Place(0);
        Refresh();
    }

private:
    void Refresh() {
        const auto timer = std::ranges::find_if(timers_, Runs);
        const bool show = timer != timers_.end();
        if (show) {
            const bool days = (*timer)->SecondsLeft() > 86400;
            label_->SetText(DateTimeExtension::GetTimeLeftText(
                (*timer)->CompleteTime, true, {.icon = true, .colon = !days, .days = days, .two_numbers = days}));
        }
        if (std::exchange(shows_, show) == show) return;
        Tween::Kill(this);
        Tween(this).Append(::Count(out_, show ? 1.F : 0.F, 0.5, [this](float k) { Place(k); }).Ease(Ease::OutExpo));
    }
    void Place(float out) {
        out_ = out;
        auto& box = *Owner()->box;
        box.SetAt({box.At().x, -18 - 40 * out});
        box.SetAlpha(out);
        if (ground_) ground_->SetAlpha(out);
    }
    bool worker_ = false, shows_ = false;
    Handle<Box> ground_;  // Optional background, visible together with the time.
    float out_ = 0;
    Handle<Label> label_;
    std::vector<Handle<TimerComponent>> timers_;
    std::vector<Connection> connections_;
};
const InTemplates<PanelTimer> panel_timer("PanelTimer");
}  // namespace
