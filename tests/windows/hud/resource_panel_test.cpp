#include <gtest/gtest.h>
#include "board/board_controller.h"
#include "economy/energy.h"
#include "economy/workers.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "progress/levels.h"
#include "support/opened_game.h"
#include "support/watcher.h"
#include "ui/hint_arrows.h"

namespace {
// Returns the text on the panel of a currency, without tags.
std::string Panel(const std::string& currency, const char* part = "panel/label") {
    auto* panel =
        UIService::Current()->GetShowed("ResourcePanelWindow")->Owner()->Find("#ResourcePanelContainerDown" + currency);
    const std::string text = panel->Find(part)->Get<Label>()->Text();
    std::string plain;
    bool tag = false;
    for (const char c : text) {
        if (c == '<') tag = true;
        if (!tag) plain += c;
        if (c == '>') tag = false;
    }
    return plain;
}
}  // namespace

TEST(ResourcePanels, CountToTheNewBalanceAndShowTimers) {
    OpenGame();
    EXPECT_EQ(Panel("Energy"), "80/79");
    CurrencyHelper::Grant({{"Coins", 100}});
    Wait(0.25);
    const int on_the_way = std::stoi(Panel("Coins"));
    EXPECT_TRUE(on_the_way > 0 && on_the_way < 100) << on_the_way;
    CurrencyHelper::Spend({"Coins", 30});
    Wait(0.7);
    EXPECT_EQ(Panel("Coins"), "70");
    CurrencyHelper::Grant({{"Coins", 5}})->Fly({100, 100});
    Wait(0.5);
    EXPECT_EQ(Panel("Coins"), "70");
    Wait(2);
    EXPECT_EQ(Panel("Coins"), "75");

    CurrencyHelper::Spend({"Energy", 10});
    Wait(1);
    EXPECT_EQ(Panel("Energy"), "70/79");
    EXPECT_TRUE(Panel("Energy", "timer/label").starts_with("01:")) << Panel("Energy", "timer/label");
    const auto energy = BoardService::Current()->FirstBoard()->GetComponent<EnergyComponent>();
    energy->Infinity->Delay = 60;
    energy->Infinity->Start();
    EXPECT_EQ(Panel("Energy"), "");
    energy->Infinity->Complete();
    EXPECT_EQ(Panel("Energy"), "70/79");

    const auto team = BoardService::Current()->FirstBoard()->GetComponent<WorkersComponent>();
    team->AddExtra(86400);
    team->StartExtra();
    EXPECT_EQ(Panel("Worker", "timer/label"), "24:00:00") << "1:00:00 would be an hour";
}

TEST(ResourcePanels, ShowOnlyArrowsOfLessonsWhileAWindowIsOpen) {
    OpenGame();
    const auto purse = UIService::Current()->GetShowed("ResourcePanelWindow");
    const auto point = [&](const char* panel, float seconds) {
        return purse->Hints().ShowArrow(*purse->Owner()->Find(panel), seconds);
    };
    const auto passing = point("#ResourcePanelContainerDownCoins", 5);
    const auto lesson = point("#ResourcePanelContainerDownCrystals", -1);
    UIService::Current()->ShowWindow("SettingsWindow");
    EXPECT_FALSE(passing->IsShown());
    EXPECT_TRUE(lesson->IsShown());
}

TEST(LevelPanel, IsFullOnTheLastLevel) {
    OpenGame();
    const auto levels = GameData<LevelsDataManager>();
    while (levels->Row(levels->Level() + 1).Index > levels->Level()) CurrencyHelper::Grant({{"Level", 1}});
    CurrencyHelper::Grant({{"Experience", 500}});
    Wait(1);
    auto* panel = UIService::Current()->GetShowed("MainWindow")->Owner()->Find("levelCanvasGroup/experience");
    EXPECT_EQ(panel->Find("progress")->Get<Image>()->FillAmount(), 1);
    EXPECT_EQ(panel->Find("amountLabel")->Get<Label>()->Text(), std::to_string(CurrencyHelper::Balance("Experience")));
}
