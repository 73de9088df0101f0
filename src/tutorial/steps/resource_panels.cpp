// Lessons for players who run out of energy or builders: where to get energy, that some energy is free, and that an
// extra builder can be hired.
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/building_of.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/localization.h"
#include "economy/purse.h"
#include "economy/workers.h"
#include "pieces/match_definition.h"
#include "trade/lottery.h"
#include "tutorial/conditions.h"
#include "tutorial/main_screen.h"
#include "tutorial/step_kinds.h"
#include "tutorial/tutorial.h"
#include "ui/hint_arrows.h"
#include "ui/ui_manager.h"
#include "world/life.h"

namespace {
constexpr auto kEnergyShop = "EnergyShopWindow";

// True if the player has too little energy for the next step of work on the piece in this cell.
bool LacksEnergy(const BoardController& board, BoardPosition cell) {
    const auto piece = board.BoardLogic()->GetPieceAt(cell);
    const auto life = piece ? piece->GetComponent<WorkplaceLifeComponent>() : nullptr;
    if (!life || (life->Rewards && life->Rewards->IsComplete())) return false;
    const auto price = life->Energy();
    return price.Currency == Currency::Energy && CurrencyHelper::Balance(Currency::Energy) < price.Amount;
}

Handle<SceneObject> PlusOf(std::string_view currency) {
    const auto panel = MainScreen::FindPanel(currency);
    return panel ? panel->Find("panel/hintAnchor") : nullptr;
}

class EnergyTutorialStep : public UIArrowTutorialStep {
    void OnAdded() override {
        Board().Events().On<ClosePieceUI>().Connect(this, [this](const ClosePieceUI& event) {
            if (IsPerform() || !LacksEnergy(Board(), event.Keep)) return;
            lacks_ = true;
            Tutorial().UpdateHard();
        });
        if (const auto purse = PurseService::Current())
            purse->OnDeal.Connect(this, [this](const Deal& deal) {
                constexpr int kPack = 10;
                if (IsPerform() && deal.Product == Currency::Energy && deal.Amount >= kPack &&
                    UIService::Current()->IsShown(kEnergyShop))
                    Finish();
            });
        StartWhen([this] { return lacks_ && UIService::Current()->Exists(kEnergyShop); });
    }
    void OnPerform() override {
        UIArrowTutorialStep::OnPerform();
        MainScreen::EnableButton(Currency::Energy, true);
    }
    Handle<SceneObject> Anchor() const override { return PlusOf(Currency::Energy); }
    bool lacks_ = false;
};
const InTutorial<EnergyTutorialStep> energy(Lesson::Energy, [](auto& step) {
    step.Name = "energy";
    step.IsIgnoreUi = true;
    step.StartWhen(IsOnMainIsland);
    step.CompleteWhen(Never());
});

// Shows a speech bubble at a currency panel for half a minute, and again after each window, until the player opens
// `window`.
class PanelBubbleTutorialStep : public BaseTutorialStep {
public:
    std::string currency, message, window;

protected:
    void OnPerform() override {
        UIService::Current()->OnShowWindowEvent.Connect(this, [this](const std::string& shown) {
            if (shown == window) Finish();
            else if (!UIWindowType::IsIgnore(shown)) covered_ = true;
        });
    }
    void Say() {
        constexpr float kSeconds = 30;
        Hide();
        said_ = true;
        anchor_ = PlusOf(currency);
        if (auto* screen = anchor_ ? Window::Of(*anchor_) : nullptr)
            screen->Hints().ShowBubble(*anchor_, LocalizationService::Get(message), kSeconds);
    }
    void Hide() {
        const auto anchor = std::exchange(anchor_, nullptr);
        if (auto* screen = anchor ? Window::Of(*anchor) : nullptr) screen->Hints().HideArrow(*anchor);
    }
    void OnResume() override {  // If a window has hidden the bubble, shows it again.
        if (said_ && std::exchange(covered_, false)) Say();
    }
    void OnComplete() override { Hide(); }

private:
    Handle<SceneObject> anchor_;
    bool said_ = false, covered_ = false;
};

class LotteryTutorialStep : public PanelBubbleTutorialStep {
    void OnAdded() override {
        Board().Events().On<ClosePieceUI>().Connect(this, [this](const ClosePieceUI& event) {
            if (IsPerform() || !StepDone(Lesson::Energy)() || !LacksEnergy(Board(), event.Keep)) return;
            lacks_ = true;
            Tutorial().UpdateHard();
        });
        StartWhen([this] { return lacks_; });
    }
    void OnPerform() override {
        PanelBubbleTutorialStep::OnPerform();
        Say();
    }
    bool lacks_ = false;
};
const InTutorial<LotteryTutorialStep> lottery(Lesson::Lottery, [](auto& step) {
    step.Name = "lottery";
    step.IsIgnoreUi = true;
    step.currency = Currency::Energy;
    step.message = "tutorial.message.energy";
    step.window = EnergyLottery::kWindow;
    step.StartWhen(IsOnMainIsland);
    step.CompleteWhen(Never());
});

// Offers an extra builder when all builders are busy for some minutes, the player has energy, and more building sites
// are waiting.
class ExtraWorkerTutorialStep : public PanelBubbleTutorialStep {
    // The builders' panel opens the window about the extra builder only if this lesson has started or is complete. But
    // the window also opens by itself when an extra builder has left. The lesson is completed then, so that the panel
    // opens the window from now on.
    void OnAdded() override {
        const auto may_come = FogOpen("Fog 8_1");
        StartWhen([this, may_come] { return may_come() && IsWorthIt(); });
        UIService::Current()->OnShowWindowEvent.Connect(this, [this, may_come](const std::string& shown) {
            if (shown == window && may_come()) Finish();
        });
    }
    void OnFrame() override {
        constexpr double kBetween = 1800, kLook = 1;  // In seconds.
        if (Seconds() < next_) return;
        next_ = Seconds() + kLook;
        if (!IsWorthIt()) return;
        next_ = Seconds() + kBetween;
        Say();
    }
    void OnResume() override {  // Shows no bubble if a builder is free by now.
        if (CurrencyHelper::Balance(Currency::Worker) == 0) PanelBubbleTutorialStep::OnResume();
    }
    bool IsWorthIt() const {
        constexpr double kBusy = 180;  // In seconds.
        const auto workers = Board().GetComponent<WorkersComponent>();
        return UIService::Current()->Exists(window) && workers && CurrencyHelper::Balance(Currency::Worker) == 0 &&
               workers->GetFirstTime() >= kBusy &&
               2 * CurrencyHelper::Balance(Currency::Energy) >= CurrencyHelper::Balance(Currency::EnergyLimit) &&
               std::ranges::any_of(
                   Sites(), [&](int site) { return Board().BoardLogic()->PositionsCache()->GetCountByType(site) > 0; });
    }
    // Building sites from the third level of each chain on.
    static const std::vector<int>& Sites() {
        static const auto sites = [] {
            auto all = PieceType::GetIdsByFilter(PieceTypeFilter::Fake);
            const auto chains = GameData<MatchDefinitionComponent>();
            std::erase_if(
                all, [&](int site) { return !chains || chains->GetIndexInChain(PieceType::BuildingOf(site)) <= 2; });
            return all;
        }();
        return sites;
    }
    double next_ = 0;
};
const InTutorial<ExtraWorkerTutorialStep> worker(Lesson::ExtraBuilder, [](auto& step) {
    step.Name = "extraworker";
    step.IsIgnoreUi = true;
    step.currency = Currency::Worker;
    step.message = "tutorial.message.extraWorker";
    step.window = ExtraWorkerOffer::kWindow;
    step.StartWhen(IsOnMainIsland);
    step.CompleteWhen(Never());
});
}  // namespace
