// The lesson about the market: an arrow leads from the card of a quest to the market, where the first parcel is free.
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
    auto* card = main ? main->Owner()->Find(std::string("#quest_").append(kChestQuest)) : nullptr;
    return card && card->IsActive() ? card : nullptr;
}

class MarketTutorialStep : public UIArrowTutorialStep {
    bool to_market_ = false;  // True if the arrow points at the market, false if at the quest's card.
    bool covered_ = false;

    Handle<SceneObject> Anchor() const override { return to_market_ ? MainScreen::Find(Shop) : CardOfQuest(); }
    static bool IsParcelTaken() {
        const auto market = GameData<MarketDataManager>();
        return market && std::ranges::any_of(market->Items(),
                                             [](auto& slot) { return slot->State() == MarketItemState::Claimed; });
    }
    void OnAdded() override {
        EndWhen([this] { return IsPerform() && IsParcelTaken(); });
        GiveUpWhen([this] { return !Anchor(); }, "the button that the arrow points at is missing");
    }
    void OnPerform() override {
        const auto ui = UIService::Current();
        ui->OnShowWindowEvent.Connect(this, [this](const std::string& window) {
            if (UIWindowType::IsIgnore(window) || window == "WaitWindow") return;
            covered_ = true;
            Tutorial().ClearMask();
            Tutorial().UnlockAll();  // Otherwise, the free parcel couldn't land on the board.
            Tutorial().HideMessage();
        });
        ui->OnCloseWindowEvent.Connect(this, [this](const std::string& window) {
            if (window == "QuestWindow") ShowMarket();
        });
        if (const auto market = GameData<MarketDataManager>()) market->IsLesson = true;
        Tutorial().LockCamera();
        // Hides the button of the Book of Things, which the arrow would overlap.
        MainScreen::SetLocked({Options, Inbox, Codex}, true, false);
        if (!CardOfQuest()) ShowMarket();
        Speak();
    }
    void ShowMarket() {
        if (!std::exchange(to_market_, true)) MainScreen::SetLocked(Shop, false);
    }
    void OnResume() override {
        // If only a touch has paused the step, the message is still visible.
        if (!std::exchange(covered_, false)) return;
        if (!IsParcelTaken()) Speak();
    }
    void Speak() {
        using enum TutorialMessageModel::Direction;
        const std::string part = to_market_ ? "2" : "1";
        Tutorial().SetMask({BoardPosition::Default});
        Tutorial().LockAll();
        Tutorial().ShowMessage({.Message = "tutorial.message.market." + part,
                                .OnNext = {},
                                .DirectionState = Center,  // Covers neither the quests nor the buttons.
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
    step.BlocksIsland = true;
    step.StartWhen(IsOnMainIsland);
    step.StartWhen(QuestAtLeast(kChestQuest, QuestState::New));
    step.CompleteWhen(Never());
    step.EndWhen(AirShipCarries(PieceType::CH_Free));
});
}  // namespace
