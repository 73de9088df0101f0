// Tests the reports for analytics, which the game writes to a file here.
#include <gtest/gtest.h>
#include <fstream>
#include "board/board_controller.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/time.h"
#include "fields/field_def.h"
#include "profile/user_purchases.h"
#include "progress/levels.h"
#include "publisher/player_facts.h"
#include "publisher/reporting.h"
#include "quests/quest_dialogs.h"
#include "quests/quests_data_manager.h"
#include "support/opened_game.h"
#include "ui/hint_line.h"

namespace {
struct Reports : testing::Test {
    void SetUp() override {
        OpenGame();
        analytics = AnalyticsService::Current();
        ReportsFile::WriteTo(file);
    }
    void TearDown() override { ReportsFile::WriteTo(""); }
    static void Play(double seconds) {
        for (double at = 0; at < seconds; at += 1 / 60.) Frame::Step(1 / 60.);
    }
    std::vector<Json> Lines() {  // Returns the reports since the last call.
        std::vector<Json> lines;
        std::ifstream written(file);
        for (std::string line; std::getline(written, line);) lines.push_back(JsonText::Parse(line).value());
        std::ofstream(file, std::ios::trunc).flush();
        return lines;
    }
    std::vector<std::string> Placements() {
        std::vector<std::string> names;
        for (const auto& line : Lines())
            if (line.contains("placement")) names.push_back(line["placement"]);
        return names;
    }
    TempFolder folder;
    const std::string file = folder.path / "reports";
    Handle<IAnalyticsManager> analytics;
};

TEST_F(Reports, PurchasesAreReportedWithPricesAndThePlayersState) {
    analytics->SendPurchase("board_main", "Item", {{"Coins", 10}, {"Coins", 5}, {"Crystals", 3}}, {{"Coins", 0}});
    analytics->SendPurchase("board_main", "nothing", {{"Coins", 0}}, {});
    auto lines = Lines();
    ASSERT_EQ(lines.size(), 1U);
    const Json& details = lines.front()["details"];
    EXPECT_EQ(JsonText::Write(details["transaction"]),
              R"({"location":"board_main","reason":"Item","isiap":0,"isfree":0,)"
              R"("spend":{"premium":{"hc_gems":3},"soft":{"Coins":15}}})");
    analytics->SendPurchase("shop_energy", "energy_adaptive", {{"Coins", 0}}, {{"Energy", 80}});
    EXPECT_EQ(Lines().back()["details"]["transaction"]["isfree"], 1) << "her first pack";
    std::string members;
    for (const auto& [name, value] : details.items()) members += name + ' ';
    EXPECT_EQ(members, "transaction userstats balances flags story standard abtest location ");
    EXPECT_EQ(LooseJson::Text(details["location"]["world"]["name"]), "kingdom");
    EXPECT_GT(LooseJson::Long(details["location"]["world"]["boardspace"]["num"]), 0);
}

TEST_F(Reports, HaveLowerCaseNamesAndAreDroppedIfTheNameIsTooLong) {
    analytics->SendQuest("5_KillTree", false);
    analytics->SendFog("Fog 12_1", true);
    analytics->SendMistCleared("Old Mist 3");
    analytics->SendLevelReached(8);
    analytics->SendTutorialEndStepEvent("merge3", 4);
    analytics->SendFound(std::string(31, 'A'), true);
    analytics->SendFound(std::string(32, 'A'), true);
    std::string all;
    for (const auto& line : Lines()) {
        if (!line.contains("event")) continue;
        const auto said = [&](const char* what) {
            const auto text = LooseJson::Text(LooseJson::Member(line["details"], what));
            return text.empty() ? "-" : text;
        };
        all += line["event"].get<std::string>() + ' ' + line["name"].get<std::string>() + ' ' + said("type") + ' ' +
               said("action") + '\n';
    }
    EXPECT_EQ(all,
              "progress 5_killtree quest start\n"
              "progress fog 12 fog clear\n"
              "progress old_mist_3 mist clear\n"
              "progress 8 level -\n"
              "ftue merge3 ftue end\n"
              "progress " +
                  std::string(31, 'a') + " character unlock\n");
}

TEST_F(Reports, CountAWonderAsPartOfItsChain) {
    const auto island = ProfileService::Current()->CurrentProfile()->Field()->GetComponent<FieldDefComponent>();
    for (const char* piece : {"A1", "A2", "A3", "A4", "A5", "A6", "A7", "A8", "AM"})
        island->BuildPiece(PieceType::Parse(piece));
    analytics->SendLevelReached(8);
    const Json details = Lines().front()["details"];
    EXPECT_EQ(JsonText::Write(details["location"]["world"]["closeness"]["A"]), R"({"num":9,"denom":9})");
}

TEST_F(Reports, IncludeQuestsThatBeginOrEndInAConversation) {
    const auto reported = [&](QuestTalk talk) {
        UIService::Current()->ShowWindow(std::move(talk));
        for (int taps = 0; taps < 20; ++taps) {
            Play(0.5);
            UIService::Current()->OnBackButtonPress();
        }
        std::vector<std::string> quests;
        for (const auto& line : Lines())
            if (line.contains("event") && LooseJson::Text(LooseJson::Member(line["details"], "type")) == "quest")
                quests.push_back(LooseJson::Text(line["name"]) + ' ' + LooseJson::Text(line["details"]["action"]));
        return quests;
    };
    EXPECT_EQ(reported({.Offer = {"24", {"41_UseWorker"}}}), std::vector<std::string>{"41_useworker start"});
    const auto quest = GameData<QuestsDataManager>()->GetActiveQuestById("41_UseWorker");
    quest->ForceComplete(false);
    const auto ended = reported({.Completed = Share(quest.Get())});
    ASSERT_FALSE(ended.empty());
    EXPECT_EQ(ended.front(), "41_useworker end");
}

TEST_F(Reports, IncludeACompletedQuestOnceAfterItsConversationCloses) {
    const auto quests = GameData<QuestsDataManager>();
    quests->StartQuests({"41_UseWorker"});
    const auto quest = quests->GetActiveQuestById("41_UseWorker");
    quest->ForceComplete(false);
    UIService::Current()->ShowWindow(QuestTalk{.Completed = Share(quest.Get())});
    std::vector<std::string> told;
    for (int taps = 0; taps < 50 && UIService::Current()->IsShown(QuestTalk::kWindow); ++taps) {
        EXPECT_EQ(told, std::vector<std::string>());
        UIService::Current()->OnBackButtonPress();
        Play(0.3);
        told = Placements();
    }
    EXPECT_EQ(told, std::vector<std::string>{"quest_complete"});
}

TEST_F(Reports, ListANewLevelBeforeTheFogThatItOpens) {
    ProfileService::Current()->CurrentProfile()->GetStorageItem(Currency::Level).Amount = 5;
    CurrencyHelper::Grant({{"Experience", GameData<LevelsDataManager>()->Price()}});
    UIService::Current()->ShowWindow("NextLevelWindow");
    Play(0.1);
    UIService::Current()->GetShowed("NextLevelWindow")->CloseNow();
    Play(0.1);
    std::vector<std::string> told;
    for (const auto& line : Lines())
        if (line.contains("event")) told.push_back(line["name"]);
    EXPECT_EQ(told, (std::vector<std::string>{"economy", "6", "fog 402"}));
}

TEST_F(Reports, AFullBoardIsReportedOnlyOnTheMainIslandAndNotAtEveryTap) {
    DeviceClock::Hold(DeviceClock::UtcNow());
    const auto reported = [&](int seconds) {
        DeviceClock::Step(TimeSpan::Of(seconds));
        HintLine::AddNoFreeSpaceError();
        return std::ranges::count_if(Lines(), [](auto& line) { return line.value("name", "") == "nospace"; });
    };
    EXPECT_EQ(reported(0), 1);
    EXPECT_EQ(reported(30), 0);
    EXPECT_EQ(reported(1), 1);
    SetProfileIsland("event1");
    EXPECT_EQ(reported(31), 0);
    SetProfileIsland("main");
    EXPECT_EQ(reported(30), 0) << "the pause has also begun on the other island";
    DeviceClock::Release();
}

TEST_F(Reports, WindowsAreReportedWhenFullyOpenOrClosed) {
    UIService::Current()->ShowWindow("SettingsWindow");
    EXPECT_EQ(Placements(), std::vector<std::string>());
    Play(1);
    EXPECT_EQ(Placements(), std::vector<std::string>{"settings_open"});
    UIService::Current()->CloseWindow("SettingsWindow");
    Play(1);
    EXPECT_EQ(Placements(), std::vector<std::string>{"settings_closed"});
}

TEST_F(Reports, AskForARatingOnlyAfterCertainQuestsAreRewarded) {
    const auto change = [](const char* id, QuestState state) {
        const auto quest = New<StoryQuestEntity>();
        quest->Id = id;
        quest->State = state;
        GameData<QuestsDataManager>()->OnQuestStateChanged(*quest, nullptr);
    };
    change("10_OpenChest", QuestState::InProgress);
    change("11_Other", QuestState::Completed);
    Play(2);
    EXPECT_EQ(Placements(), std::vector<std::string>());
    const auto quests = GameData<QuestsDataManager>();
    quests->StartQuests({"41_UseWorker"});
    const auto done = quests->GetActiveQuestById("41_UseWorker");
    done->ForceComplete(false);
    change("10_OpenChest", QuestState::Completed);
    change("10_OpenChest", QuestState::Completed);
    Play(0.7);
    EXPECT_EQ(Placements(), std::vector<std::string>()) << "first she is thanked";
    QuestDialogs::FastCompleteQuest(*done);
    Play(1);
    EXPECT_EQ(Placements(), std::vector<std::string>{"show_ratings"});
}

TEST_F(Reports, CountTheBuildingSitesOfASession) {
    const auto sites = FakesCounter::Current();
    EXPECT_TRUE(sites->GetDataForEndSession().is_null());
    const auto board = BoardService::Current()->FirstBoard();
    const int site =
        PieceType::GetIdsByFilter(PieceTypeFilter::Fake | PieceTypeFilter::Workplace | PieceTypeFilter::Normal,
                                  PieceTypeFilter::Multicellular)
            .front();
    board->Events().Raise(PieceAdded{site});
    board->Events().Raise(BuildingFinished{site + 1, {}});
    std::string name = PieceType::Parse(site);
    name.erase(name.find("Fake"), 4);
    sites->OnSpeedUpUsed(name);
    EXPECT_EQ(LooseJson::Text(sites->GetDataForEndSession()["fakebuildings"][name]), "0,1,1,1");
    Lines();
    analytics->SendSessionEnd();
    EXPECT_EQ(Lines().size(), 1U);
    analytics->SendSessionEnd();
    EXPECT_EQ(Lines().size(), 0U);
}
}  // namespace
