// The market opens: from the card of the quest that asks for it to Fergal's first parcel.
#include "trade/market.h"
#include "board/piece_type.h"
#include "tutorial/conditions.h"
#include "tutorial/main_screen.h"
#include "tutorial/step_kinds.h"
#include "tutorial/tutorial.h"
#include "ui/ui_manager.h"

namespace {
using enum UiLockTutorialItem;
constexpr auto kChestQuest = "21_OpenChest";

Handle<SceneObject> CardOfQuest() {
    const auto main = UIService::Current()->GetShowed("MainWindow");
    auto* card = main ? main->Where()->Find(std::string("#quest_").append(kChestQuest)) : nullptr;
    return card && card->IsActive() ? card : nullptr;
}

class MarketTutorialStep : public UIArrowTutorialStep {
    bool knows_ = false;  // what is asked for: now to the market
    bool covered_ = false;

    Handle<SceneObject> Anchor() const override { return knows_ ? MainScreen::Find(Shop) : CardOfQuest(); }
    static bool IsParcelTaken() {
        const auto market = GameData<MarketDataManager>();
        return market && std::ranges::any_of(market->Items(),
                                             [](auto& slot) { return slot->State() == MarketItemState::Claimed; });
    }
    void OnAdded() override {
        EndWhen([this] { return IsPerform() && IsParcelTaken(); });
        GiveUpWhen([this] { return !Anchor(); }, "there is no way to the market");
    }
    void OnPerform() override {
        const auto ui = UIService::Current();
        ui->OnShowWindowEvent.Connect(this, [this](const std::string& window) {
            if (UIWindowType::IsIgnore(window) || window == "WaitWindow") return;
            covered_ = true;
            Tutorial().ClearMask();
            Tutorial().UnlockAll();  // the parcel needs a place
            Tutorial().HideMessage();
        });
        ui->OnCloseWindowEvent.Connect(this, [this](const std::string& window) {
            if (window == "QuestWindow") ShowMarket();
        });
        if (const auto market = GameData<MarketDataManager>()) market->IsLesson = true;
        Tutorial().LockCamera();
        MainScreen::SetLocked({Options, Inbox, Codex}, true, false);  // the arrow stands where the Book is
        if (!CardOfQuest()) ShowMarket();
        Speak();
    }
    void ShowMarket() {
        if (!std::exchange(knows_, true)) MainScreen::SetLocked(Shop, false);
    }
    void OnResume() override {
        if (!std::exchange(covered_, false)) return;  // it was only a finger
        if (!IsParcelTaken()) Speak();
    }
    void Speak() {
        using enum TutorialMessageModel::Direction;
        const std::string part = knows_ ? "2" : "1";
        Tutorial().SetMask({BoardPosition::Default});
        Tutorial().LockAll();
        Tutorial().ShowMessage({.Message = "tutorial.message.market." + part,
                                .OnNext = {},
                                .DirectionState = Center,  // between the quests and the buttons
                                .OnShow = {}});
    }
    void OnComplete() override {
        UIArrowTutorialStep::OnComplete();
        if (!IsPerform()) return;
        if (const auto market = GameData<MarketDataManager>()) market->IsLesson = false;
        Tutorial().UnlockCamera();
        Tutorial().ClearMask();
        Tutorial().UnlockAll();
        Tutorial().HideMessage();
        MainScreen::SetLocked({Options, Inbox, Codex}, false, false);
    }
};
const InTutorial<MarketTutorialStep> market(Lesson::Market, [](auto& step) {
    step.Name = "market";
    step.IsIgnoreUi = true;
    step.TakesIsland = true;
    step.StartWhen(IsHome);
    step.StartWhen(QuestIs(kChestQuest, QuestState::New));
    step.CompleteWhen(Never());
    step.EndWhen(AirShipCarries(PieceType::CH_Free));
});
}  // namespace
