// Tests the window that ends a timer early. The player must pay only once, and only while the timer is running.
#include <gtest/gtest.h>
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "core/currency.h"
#include "economy/ads.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "economy/timer_price.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "merge/basic_actions.h"
#include "profile/user_purchases.h"
#include "publisher/player_facts.h"
#include "support/opened_game.h"
#include "support/watcher.h"
#include "views/board_timer_view.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/skip_timer.h"

namespace {
struct AdsForTime : IAds {
    bool IsAvailable(std::string_view) override { return true; }
    void Play(std::string_view, Later<> on_rewarded, Later<> on_closed) override {
        on_closed();
        if (tells_late) seen = on_rewarded;
        else on_rewarded();
    }
    bool tells_late = false;
    Later<> seen;
};

class Work : public Component<Work, ECSEntity> {};

struct SkipTimerWindowTest : testing::Test {
    SkipTimerWindowTest() {
        Drawing::screen = {1920, 1080};
        OpenGame();
        AdsService::SetManager(ads);
        // Video ads are offered only from a certain level on.
        ProfileService::Current()->CurrentProfile()->GetStorageItem(Currency::Level).Amount = 50;
        CurrencyHelper::Grant({{"Crystals", 100}});
        timer->Delay = 7200;
        timer->OnComplete.Connect(timer, [this] { ++completed; });
        timer->Start();
        SkipTimerOffer{timer, "", "", "A8", true, Always{[this] { ++stopped; }}}.Show();
        Wait(1);
    }
    ~SkipTimerWindowTest() override { AdsService::SetManager(nullptr); }
    static void Press(const char* button) {
        const auto window = UIService::Current()->GetShowed(SkipTimerOffer::kWindow);
        window->Owner()->Find(std::string("panel/buttonsPanel/") + button)->Get<Button>()->OnClick(0);
    }
    static Handle<PieceStateComponent> MakeWayForASite() {
        UIService::Current()->GetShowed(SkipTimerOffer::kWindow)->CloseNow();
        const auto board = BoardService::Current()->FirstBoard();
        const auto cell = board->BoardLogic()->EmptyCellsFinder()->FindNear({20, 13, 1}, 1).at(0);
        board->ActionExecutor()->PerformAction(New<CreatePieceAtAction>(PieceType::A8Fake, cell));
        Wait(1);
        return board->BoardLogic()->GetPieceAt(cell)->GetComponent<PieceStateComponent>();
    }
    std::shared_ptr<AdsForTime> ads = New<AdsForTime>();
    std::shared_ptr<Work> owner = New<Work>(), neighbour = New<Work>();
    TimerComponent* timer = owner->Add<TimerComponent>();
    int completed = 0, stopped = 0;
    int Crystals() const { return CurrencyHelper::Balance("Crystals"); }
};

TEST_F(SkipTimerWindowTest, TakesCrystalsOnlyOnceOnADoubleTap) {
    const int before = Crystals(), price = TimerPrice::Get(*timer).Amount;
    Press("btnBuy");
    Press("btnBuy");
    EXPECT_EQ(completed, 0) << "not before the window has gone";
    Wait(1);
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(Crystals(), before - price);
}
TEST_F(SkipTimerWindowTest, CountsSpeedUpsByVideoAdForCrystalsAndForFree) {
    UIService::Current()->GetShowed(SkipTimerOffer::kWindow)->CloseNow();
    int hurried = 0;
    for (const auto& [seconds, button] : {std::pair{7200, "btnAccept"}, {7200, "btnBuy"}, {20, "btnBuy"}}) {
        timer->Delay = seconds;
        timer->Start();
        SkipTimerOffer{timer, "", "skip_build", "A8", true}.Show();
        Wait(1);
        Press(button);
        Wait(3);
        EXPECT_EQ(LooseJson::Text(FakesCounter::Current()->GetDataForEndSession()["fakebuildings"]["A8"]),
                  "0,0,0," + std::to_string(++hurried));
    }
}
TEST_F(SkipTimerWindowTest, TakesNoCrystalsIfTheTimerEndsFirst) {
    const int before = Crystals();
    Press("btnBuy");
    timer->Complete();
    Wait(1);
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(Crystals(), before);
    EXPECT_FALSE(UIService::Current()->IsShown(SkipTimerOffer::kWindow));
}
TEST_F(SkipTimerWindowTest, ClosesWhenTheBuildingIsFinished) {
    DeviceClock::Hold(DeviceClock::UtcNow());
    const auto site = MakeWayForASite();
    site->SetState(BuildingState::InProgress);
    site->OfferToSkip();
    Wait(1);
    DeviceClock::Step(TimeSpan::Of(site->Duration()));
    Wait(1);
    EXPECT_FALSE(UIService::Current()->IsShown(SkipTimerOffer::kWindow));
    DeviceClock::Release();
}
TEST_F(SkipTimerWindowTest, ATapOnATimerAsksFirstIfAVideoAdIsPossible) {
    const auto site = MakeWayForASite();
    site->SetState(BuildingState::InProgress);
    Wait(1);
    const int before = Crystals();
    ViewDefinitionComponent::Of(*site->GetPiece()).GetView<BoardTimerView>(ViewType::BoardTimer)->OnClick();
    EXPECT_TRUE(UIService::Current()->IsShown(SkipTimerOffer::kWindow));
    EXPECT_EQ(Crystals(), before);
}
TEST_F(SkipTimerWindowTest, TheCancelButtonCallsTheBuilderBack) {
    Press("btnCancel");
    Wait(1);
    EXPECT_EQ(stopped, 1);
    EXPECT_EQ(completed, 0);
}
TEST_F(SkipTimerWindowTest, OffersToCancelABuilderButNotARedCap) {
    const auto site = MakeWayForASite();
    const auto may_stop = [&] {
        site->OfferToSkip();
        const bool stops = static_cast<bool>(UIService::Current()->GetShowedModel<SkipTimerOffer>()->OnCancel);
        UIService::Current()->GetShowed(SkipTimerOffer::kWindow)->CloseNow();
        return stops;
    };
    CurrencyHelper::Grant({{"Worker", 1}});
    ASSERT_TRUE(site->Work());
    EXPECT_TRUE(may_stop());
    site->Cancel();
    ASSERT_TRUE(site->Work(60));
    EXPECT_FALSE(may_stop()) << "his time would be lost";
}
TEST_F(SkipTimerWindowTest, ShowsTheFinishedPieceButReportsTheBuildingSite) {
    const auto board = BoardService::Current()->FirstBoard();
    for (const auto& [site, shown, reported] : {std::tuple{PieceType::A8Fake, "A8", "A8"},
                                                // This mine has rounds left, so the repair doesn't improve it yet.
                                                {PieceType::MN_A2Fake, "MN_A1", "MN_A2"},
                                                {PieceType::MN_A4Fake, "MN_A3", "MN_A4"}}) {
        UIService::Current()->GetShowed(SkipTimerOffer::kWindow)->CloseNow();
        const auto cell = board->BoardLogic()->EmptyCellsFinder()->Find2x2Area({20, 13, 1})->front();
        board->ActionExecutor()->PerformAction(New<CreatePieceAtAction>(site, cell));
        Wait(1);
        const auto state = board->BoardLogic()->GetPieceAt(cell)->GetComponent<PieceStateComponent>();
        state->SetState(BuildingState::InProgress);
        state->OfferToSkip();
        const auto* offer = UIService::Current()->GetShowedModel<SkipTimerOffer>();
        EXPECT_EQ(offer->Shown, shown);
        EXPECT_EQ(offer->Reason, reported);
    }
}
TEST_F(SkipTimerWindowTest, ShortensTheTimerByHalfAnHourForAVideoAd) {
    const double before = timer->SecondsLeft();
    Press("btnAccept");
    const auto changes = ChangeCount();
    Wait(3);
    EXPECT_GT(ChangeCount(), changes);
    EXPECT_NEAR(before - timer->SecondsLeft(), GameData<ConstantsDataManager>()->AdBuildingSkipTime, 10);
    EXPECT_EQ(completed, 0);
    EXPECT_TRUE(TimerPrice::CanShortenWithAd(*timer));
    timer->ForceUpdateDelay(1800 + GameData<ConstantsDataManager>()->AdBuildingMinTime - 5);
    EXPECT_FALSE(TimerPrice::CanShortenWithAd(*timer)) << "it is done before the film is over";
}
TEST_F(SkipTimerWindowTest, ALateRewardOfAVideoAdShortensTheRightTimer) {
    ads->tells_late = true;
    Press("btnAccept");
    UIService::Current()->GetShowed(SkipTimerOffer::kWindow)->CloseNow();
    auto* other = neighbour->Add<TimerComponent>();
    other->Delay = 7200;
    other->Start();
    SkipTimerOffer{other, "", "", "A8", true}.Show();
    Wait(1);
    const double before = timer->SecondsLeft();
    ads->seen();
    Wait(3);
    EXPECT_NEAR(before - timer->SecondsLeft(), GameData<ConstantsDataManager>()->AdBuildingSkipTime, 10);
    EXPECT_GT(other->SecondsLeft(), 7100);
    EXPECT_TRUE(UIService::Current()->IsShown(SkipTimerOffer::kWindow)) << "it speaks of the other";
}
}  // namespace
