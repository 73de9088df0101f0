#include "progress/levels.h"
#include <gtest/gtest.h>
#include "engine/scene/frame.h"
#include "progress/level_condition.h"
#include "support/full_purse.h"

namespace {
struct LevelsTest : testing::Test {
    FullPurse purse{{{"Experience", 19}}};
    std::shared_ptr<GameDataManager> hub = New<GameDataManager>();
    Handle<LevelsDataManager> levels;
    LevelsTest() {
        GameDataService::SetManager(hub);
        levels = hub->Add<LevelsDataManager>();
    }
    ~LevelsTest() override { GameDataService::SetManager(nullptr); }
    bool Grows(std::string_view seed) const {
        return std::ranges::find(levels->Current().PieceWeights, seed, &ItemWeight::Uid) !=
               levels->Current().PieceWeights.end();
    }
};
}  // namespace

TEST_F(LevelsTest, LevelUpNeedsEnoughExperienceAndGivesRewardsOnce) {
    EXPECT_FALSE(levels->LevelUp());
    EXPECT_EQ(levels->Level(), 1);
    purse["Experience"].Amount = 25;
    const int limit = purse["EnergyLimit"].Amount;
    int raised = 0;
    levels->OnLevelUp.Connect(Always{[&] { ++raised; }});
    EXPECT_TRUE(levels->LevelUp());
    EXPECT_FALSE(levels->LevelUp());
    EXPECT_EQ(raised, 1);
    EXPECT_EQ(levels->Level(), 2);
    EXPECT_EQ(purse["Experience"].Amount, 5);
    EXPECT_EQ(purse["EnergyLimit"].Amount, limit + 1);
    EXPECT_EQ(purse["Coins"].Amount, 20) << "what the second level brings";
    EXPECT_EQ(purse["Mana"].Amount, 5);
}

TEST_F(LevelsTest, KeepCropsOfEarlierLevelsUntilTheyRetire) {
    EXPECT_TRUE(Grows("PR_C1"));
    EXPECT_FALSE(Grows("PR_A1"));
    purse["Level"].Amount = 29;
    EXPECT_TRUE(Grows("PR_C1") && Grows("PR_A1"));
    purse["Level"].Amount = 30;
    EXPECT_TRUE(!Grows("PR_C1") && Grows("PR_H1"));
    const auto wishes = [&](const char* dish) {
        const auto& all = levels->Current().OrdersWeights;
        return std::ranges::find(all, dish, &ItemWeight::Uid) != all.end();
    };
    EXPECT_TRUE(!wishes("RC_I") && wishes("RC_A")) << "strawberries are grown no more";
    purse["Level"].Amount = 1000;
    EXPECT_FALSE(levels->CanLevelUp());
}

TEST_F(LevelsTest, QueuedActionsCanWaitForALevel) {
    const auto queue = New<QueueManager>();
    queue->AddConditionProcessor(New<LevelConditionProcessor>());
    const auto action = New<QueueActionComponent>();
    int done = 0;
    action->SetAction(Always{[&] { ++done; }}).AddCondition(LevelCondition(2));
    queue->AddAction(action, false);
    queue->Run();
    Frame::Step(0.1);
    EXPECT_EQ(done, 0);
    purse["Level"].Amount = 2;
    Frame::Step(0.1);
    EXPECT_EQ(done, 1);
}
