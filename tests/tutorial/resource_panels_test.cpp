// Tests the lessons that begin when the player has no energy or no free builder left.
#include <gtest/gtest.h>
#include "board/board_events.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "economy/workers.h"
#include "quests/quest_save.h"
#include "support/thumb.h"
#include "tutorial/main_screen.h"
#include "tutorial/taught_island.h"
#include "ui/lockable_button.h"

namespace {
const BoardPosition kTree{22, 14, 1};

struct PurseLessons : TaughtIsland {
    static void Tap() {
        Board().Events().Raise(ClosePieceUI{kTree});
        Pass(1);
    }
    static void Begin(int lesson) {
        auto island = LessonIsland::Of(lesson);
        island.begin = [] {};
        island.Open();
        Pass(2);
    }
    static void UseUpEnergy() { CurrencyHelper::Spend({"Energy", CurrencyHelper::Balance("Energy")}); }
};
}  // namespace

TEST_F(PurseLessons, AnArrowShowsWhereToGetEnergyWhenItRunsOut) {
    Begin(10);
    Tap();
    EXPECT_EQ(ArrowsOnScreen(), 0) << "there is enough";
    UseUpEnergy();
    Tap();
    EXPECT_EQ(ArrowsOnScreen(), 1);
    CurrencyHelper::Grant({{"Energy", 80}});
    Pass(1);
    EXPECT_FALSE(IsOver(10)) << "it came from elsewhere";
    UIService::Current()->ShowWindow("EnergyShopWindow");
    Pass(1);
    CurrencyHelper::Grant({{"Energy", 9}});
    Pass(1);
    EXPECT_FALSE(IsOver(10));
    CurrencyHelper::Grant({{"Energy", 10}});
    Pass(1);
    EXPECT_TRUE(IsOver(10));
}

TEST_F(PurseLessons, AnExtraBuilderIsOfferedWhenAllBuildersAreBusy) {
    Begin(16);
    LessonIsland::Build({20, 15, 1});
    Pass(3);
    EXPECT_EQ(ArrowsOnScreen(), 0);
    LessonIsland::Build({22, 15, 1});
    Pass(3);
    EXPECT_EQ(ArrowsOnScreen(), 1);
}

TEST_F(PurseLessons, TappingTheBuilderPanelTooEarlySaysWhichLevelIsNeeded) {
    const auto profile = TaughtPlayer{.Pieces = {}, .Lesson = Lesson::Buttons, .Fogs = 2, .Level = 3}.Profile();
    std::erase(*profile->GetComponent<TutorialSaveComponent>()->Complete, Lesson::ExtraBuilder);
    // The quest that gave the player the first two builders.
    profile->Field()->GetComponent<QuestSaveComponent>()->FinishedQuests = {"2_ClearFog"};
    TutorialDataManager::IsEnabled = true;
    OpenGame(profile);
    Pass(1);
    MainScreen::FindPanel(Currency::Worker)->GetBelow<LockableButton>()->Click({});
    const auto lines = UIService::Current()->GetShowed("MessageSetWindow")->Owner()->Parent()->Parent();
    EXPECT_NE(lines->GetBelow<Label>()->Text().find("level 9"), std::string::npos) << lines->GetBelow<Label>()->Text();
}

TEST_F(PurseLessons, TheExtraBuilderLessonEndsIfItsWindowOpensByItself) {
    Begin(16);
    UIService::Current()->ShowWindow(ExtraWorkerOffer{ExtraWorkerState::Leaving});
    Pass(1);
    EXPECT_TRUE(IsOver(16));
}

TEST_F(PurseLessons, AHintShowsTheLotteryWhenEnergyRunsOutAgain) {
    Begin(11);
    auto& plus = *MainScreen::FindPanel(Currency::Energy)->Find("panel/hintAnchor");
    Window::Of(plus)->Hints().ShowArrow(plus, 0);  // As if the lesson before still showed its arrow.
    Pass(1);
    UseUpEnergy();
    Tap();
    EXPECT_EQ(ArrowsOnScreen(), 1);
    const auto* bubble = Window::Of(plus)->Owner()->GetBelow<HintArrow>();
    EXPECT_TRUE(bubble && bubble->Owner()->GetBelow<Label>());
    UIService::Current()->ShowWindow("MarketWindow");
    Pass(1);
    EXPECT_EQ(ArrowsOnScreen(), 0);
    UIService::Current()->GetShowed("MarketWindow")->Close();
    Pass(2);
    EXPECT_EQ(ArrowsOnScreen(), 1);
    for (int i = 0; i < 7; ++i) {  // The player goes on playing.
        Thumb::Down(0, {5, 5});
        Pass(0.1);
        Thumb::Up(0, {5, 5});
        Pass(5);
    }
    EXPECT_EQ(ArrowsOnScreen(), 0);
    UIService::Current()->ShowWindow("EnergyLotteryWindow");
    Pass(1);
    EXPECT_TRUE(IsOver(11));
}
