// Tests that the game can read saves of older versions: each migration step with a small save, and all steps with whole
// saves.
#include <gtest/gtest.h>
#include <algorithm>
#include <fstream>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/compensations.h"
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/time.h"
#include "fields/mists_data_manager.h"
#include "old_saves/steps.h"
#include "profile/air_ships.h"
#include "profile/base_information.h"
#include "profile/fresh_profile.h"
#include "profile/start_steps.h"
#include "profile/user_purchases.h"
#include "quests/quests_data_manager.h"
#include "support/opened_game.h"
#include "ui/message.h"

namespace {

// Returns the path of a value in a save. "TutorialSaveComponent/Complete" belongs to the player,
// "main:FogSaveComponent/CompleteFogs" to the main island. A name that begins with "/" is a whole path already.
Json::json_pointer Place(const std::string& name) {
    if (name.starts_with('/')) return Json::json_pointer(name);
    const auto colon = name.find(':');
    const std::string parts = "/ComponentsCache/";
    if (colon == name.npos) return Json::json_pointer(parts + name);
    return Json::json_pointer(parts + "MainFieldSaveComponent" + parts + name.substr(colon + 1));
}
Json Save(const char* members) {
    Json save = Json::object();
    const auto all = Json::parse(members);
    for (auto& [name, value] : all.items()) save[Place(name)] = value;
    return save;
}
// Compares only the values that `expected` names. Null: the save must not have the value.
void ExpectHolds(const Json& save, const Json& expected, int version) {
    for (auto& [name, value] : expected.items()) {
        const auto place = Place(name);
        EXPECT_EQ(save.contains(place) ? save.at(place) : Json(), value) << name << " after " << version;
    }
}

void ApplyStep(int version, Json& save) {
    const auto steps = DocumentSteps();
    std::ranges::find(steps, version, &Step<Json>::version)->change(save);
}

struct Case {
    int version;
    const char *before, *after;
};

TEST(OldSaves, EachDocumentStepConvertsItsExamplesAsExpected) {
    DeviceClock::Hold(DateTime::OfUnix(700'000));
    const Case cases[] = {
        {2390,
         R"({"UserPurchasesComponent/Purchases": ["160,3,0,0,0"], "MarketSaveComponent/OfferTimerStartTime": "500"})",
         R"({"MarketSaveComponent/OfferTimerStartTime": "", "MarketSaveComponent/Offers": ["3,1,500"]})"},
        {3003,
         R"({"EventGameSaveComponent/A": 1, "EventGame1SaveComponent/A": 1, "AdSaveComponent/A": 1,
             "/CurrentFieldName": "event1"})",
         R"({"EventGameSaveComponent": null, "EventGame1SaveComponent": null, "AdSaveComponent/A": 1,
             "/CurrentFieldName": "main"})"},
        {3009,
         R"({"TutorialSaveComponent/Complete": [3, 4], "TutorialSaveComponent/Started": [4, 5, 40],
             "main:QuestSaveComponent/ActiveQuests": [{"Data": {"Quest": {"Id": "sec_69_CreatePiece_J3"}}}]})",
         R"({"TutorialSaveComponent/Complete": [1, 2, 3, 5], "TutorialSaveComponent/Started": [1, 2, 3, 5],
             "main:QuestSaveComponent/ActiveQuests": [], "/ClearProgress": null})"},
        {3009,
         R"({"TutorialSaveComponent/Complete": [3, 25], "main:FogSaveComponent/CompleteFogs": "Fog 4_1;Fog 8_1"})",
         R"({"TutorialSaveComponent/Complete": [1, 2, -6, 16, 9, 17],
             "main:FogSaveComponent/CompleteFogs": "Fog 4_1;Fog 8_1;Fog 402"})"},
        {3009, R"({"TutorialSaveComponent/Complete": [4]})",
         R"({"TutorialSaveComponent/Complete": [4], "/ClearProgress": true})"},
        {3011, R"({"TutorialSaveComponent/Complete": [1, 3, 19, 20], "TutorialSaveComponent/Started": [3, 20, 5]})",
         R"({"TutorialSaveComponent/Complete": [1, 3, 19], "TutorialSaveComponent/Started": [3, 5, 19]})"},
        {3011, R"({"TutorialSaveComponent/Complete": [1, 20]})",
         R"({"TutorialSaveComponent/Complete": [1, 20], "/ClearProgress": true})"},
        {3012,
         R"({"main:FieldDefComponent/Buildings": ["19000301,10,12,1,1,7200", "19000401,1,1,1,4,0", "7,1,1,1,1,0"]})",
         R"({"main:FieldDefComponent/Buildings": ["19000301, 10, 12, 1, 5, 7200", "19000401,1,1,1,4,0", "7,1,1,1,1,0"]})"},
        {3013,
         R"({"UserPurchasesComponent/Purchases": ["60,27,0,0,0"], "TutorialSaveComponent/Complete": [3],
             "main:FogSaveComponent/CompleteFogs": "Fog 8_1",
             "main:OrdersSaveComponent/Orders": ["RC_AH,1,1,0,0,0,0", "RC_AH,2,2,0,0,0,0", "RC_K,3,0,0,0,0,0"]})",
         R"({"main:OrdersSaveComponent/Orders": ["RC_AH,2,2,0,0,0,0", "RC_K,3,0,0,0,0,0"],
             "TutorialSaveComponent/Complete": [3, 16], "TutorialSaveComponent/Started": [16]})"},
        {3014,
         R"({"UserPurchasesComponent/Purchases": ["30,100,5,0,7", "60,20,0,0,0"],
             "main:FogSaveComponent/InprogressFogs": ["150,Fog 5", "50,Fog 6"]})",
         R"({"UserPurchasesComponent/Purchases": ["60,20,0,0,0", "30,300,5,0,7"]})"},
        {3015, R"({"TutorialSaveComponent/Complete": [3, -2, 4]})", R"({"TutorialSaveComponent/Complete": [3, 4]})"},
        {3016, R"({"main:CloneBalloonSaveComponent/CloneBalloons": ["1,2;1000208;0", "1,2;1000204;1"]})",
         R"({"main:CloneBalloonSaveComponent/CloneBalloons": ["1,2;1000204;1"]})"},
        {3017, R"({"MarketSaveComponent/Slots": ["1,1,1,5,5"], "MarketSaveComponent/ResetMarketStartTime": "5"})",
         R"({"MarketSaveComponent/Slots": [], "MarketSaveComponent/ResetMarketStartTime": "700000"})"},
        {3018, R"({"SequenceSaveComponent/Sequences": ["Level,7,3"]})", R"({"SequenceSaveComponent/Sequences": []})"},
        {3019,
         R"({"TutorialSaveComponent/Complete": [-6, -7], "TutorialSaveComponent/Started": [-6, -5, -8],
             "BaseInformationSaveComponent/IapsList": ["bundletier7"],
             "MarketSaveComponent/Offers": ["0,1,3600", "1,1,7200"]})",
         R"({"TutorialSaveComponent/Complete": [-6, -4],
             "OfferSaveComponent": {"Active": [{"Uid": "starter2", "Time": "1970-01-01T02:00:00Z"},
                                               {"Uid": "fluffy1", "Time": "1970-01-09T02:26:40Z"}],
                                    "Buy": [{"Uid": "starter1a", "Time": "1970-01-01T01:00:00Z"}],
                                    "Complete": [{"Uid": "starter1a", "Time": "1970-01-01T01:00:00Z"}]}})"},
        {3020, R"({"main:FieldDefComponent/Pieces": ["17000402:3,4,1", "17000404:1,1,1", "17000501:2,2,1"]})",
         R"({"main:FieldDefComponent/Pieces": ["17000404:3,4,1", "17000404:1,1,1", "17000501:2,2,1"]})"},
        {3021,
         R"({"main:FieldDefComponent/UnlockPieces": "21000116",
             "main:FieldDefComponent/Pieces": ["21000103:1,1,1;2,2,1;3,3,1", "21000116:4,4,1;5,5,1;6,6,1"],
             "main:FieldDefComponent/Buildings": ["21000103,2,2,1,3,500", "21000105,9,9,1,1,0"],
             "main:FieldDefComponent/Rewards": ["3,4,1,2,0,21000101,1,5000101,2,21000102,3,", "3,5,1,2,1"],
             "main:CloneBalloonSaveComponent/CloneBalloons": ["1,2;21000112;0"],
             "CodexSaveComponent/Data": {"21000101": "21000101:0;"}})",
         R"({"main:FieldDefComponent/UnlockPieces": "21000116,21000117,21000104",
             "main:FieldDefComponent/Pieces": ["21000104:1,1,1;3,3,1", "21000117:5,5,1;6,6,1", "21000103:2,2,1",
                                               "21000116:4,4,1"],
             "main:FieldDefComponent/Buildings": ["21000103,2,2,1,3,95200"],
             "main:FieldDefComponent/Rewards": ["3,4,1,2,0,7000101,4,5000101,2", "3,5,1,2,1"],
             "main:FieldDefComponent/ExtraPieces": "21000101",
             "main:CloneBalloonSaveComponent/CloneBalloons": [],
             "CodexSaveComponent/Data": {"21000101": "21000101:0;21000104:1;"}})"},
        {3021, R"({"main:FieldDefComponent/UnlockPieces": "21000101",
                   "main:FieldDefComponent/Pieces": ["21000103:1,1,1"]})",
         R"({"main:FieldDefComponent/Pieces": ["21000103:1,1,1"], "main:FieldDefComponent/ExtraPieces": null})"},
        {3022,
         R"({"main:FogSaveComponent/CompleteFogs": "Fog 6_1",
             "main:QuestSaveComponent/ActiveQuests": [{"Data": {"Quest": {"Id": "424_UseMine"}}}]})",
         R"({"main:QuestSaveComponent/ActiveQuests": []})"},
        {3023, R"({"main:FieldDefComponent/UnlockPieces": "21000101,21000116"})",
         R"({"main:FieldDefComponent/ExtraPieces": "21000101,21000201"})"},
        {3024, R"({"main:FogSaveComponent/CompleteFogs": "Fog 8_1", "main:QuestSaveComponent/FinishedQuests": ["1"]})",
         R"({"main:QuestSaveComponent/FinishedQuests": ["1", "424_UseMine"]})"},
        {3025,
         R"({"main:QuestSaveComponent/FinishedQuests": ["427_CreatePiece_A3"],
             "main:QuestSaveComponent/ActiveQuests": [{"Data": {"Quest": {"Id": "5_CreatePieceA5"}}},
                                                      {"Data": {"Quest": {"Id": "428_CreatePiece_A4"}}}]})",
         R"({"main:QuestSaveComponent/FinishedQuests": ["427_CreatePiece_A3", "428_CreatePiece_A4"],
             "main:QuestSaveComponent/ActiveQuests": [{"Data": {"Quest": {"Id": "5_CreatePieceA5"}}}]})"},
        {3025,
         R"({"AbTestSaveComponent/Tests": ["event_game;a", "gnomeless;b"],
             "main:QuestSaveComponent/FinishedQuests": [],
             "main:QuestSaveComponent/ActiveQuests": [{"Data": {"Quest": {"Id": "5_CreatePieceA5"}}},
                                                      {"Data": {"Quest": {"Id": "101_CreatePiece_A6"}}}]})",
         R"({"main:QuestSaveComponent/FinishedQuests": ["427_CreatePiece_A3", "428_CreatePiece_A4"],
             "main:QuestSaveComponent/ActiveQuests": [
                 {"Data": {"Quest": {"Id": "5_CreatePieceA5"}}}, {"Data": {"Quest": {"Id": "101_CreatePiece_A6"}}},
                 {"Data": {"Quest": {"Id": "415_HitTree", "State": 1, "ActiveTasksOrder": 0},
                           "Tasks": [{"Id": "415_HitTree", "State": 1, "CurrentValue": 0}]}}]})"},
        {3026, R"({"SequenceSaveComponent/Sequences": ["Level,7,3,1,0,2:1", "A,1,2"]})",
         R"({"SequenceSaveComponent/Sequences": ["\u0005Level\u0007\u0000\u0003\u00001\u0001\u0000\u0002",
                                                 "\u0001A\u0001\u0000\u0002\u00000"]})"},
        {3027,
         R"({"main:FieldDefComponent/Pieces": ["1001:0,0,1;39,39,1;", "55296:4,x,1"],
             "main:FieldDefComponent/Rewards": ["3,4,1,2,1,7,5,"],
             "main:FieldDefComponent/Lives": ["3,5,6,1,1,4096,0,0"],
             "main:FieldDefComponent/Loops": ["7,5"],
             "main:FieldDefComponent/Buildings": ["7, 10, 12, 1, 5, 9"]})",
         R"({"main:FieldDefComponent/Pieces": ["\u03e9\u0000\u0000\u0000''", "\ufffdD800\u0000\u0004\u0000"],
             "main:FieldDefComponent/Rewards": ["\u0003\u0004\u0002\u00001\u0007\u0000\u0005\u0000"],
             "main:FieldDefComponent/Lives":
                 ["\u0003\u0000\u0005\u00061\u1000\u0000\u0000\u00000\u0000\u0000\u0000\u0000"],
             "main:FieldDefComponent/Loops": ["\u0007\u0000\u0005\u0000"],
             "main:FieldDefComponent/Buildings": ["\u0007\u0000\n\f\u0005\u0000\t\u0000\u0000\u0000"]})"},
        {3028,
         R"({"main:QuestSaveComponent/ActiveQuests": [{"Data": {
                 "Quest": {"Id": "12_Quest", "State": 2, "ActiveTasksOrder": 1},
                 "Tasks": [{"Id": "12_Task", "State": 2, "CurrentValue": 3, "TargetValue": 5},
                           {"Id": "b", "State": 1, "TargetValue": 5}]}}]})",
         R"({"main:QuestSaveComponent/ActiveQuests": [{"Data": [
                 "\u000812_Quest\u0002\u0000\u0001\u0000", "\u000712_Task\u0002\u0000\u0003\u0000A\u0005\u0000",
                 "\u0001b\u0001\u0000"]}]})"},
        {3029, R"({"TutorialSaveComponent/Complete": []})", R"({"/ClearProgress": true})"},
        {3029, R"({"TutorialSaveComponent/Complete": [3]})", R"({"/ClearProgress": null})"},
        // Rubble of four mines: waiting for a repair, being repaired, without a saved state, and of an earlier level.
        {3031,
         R"({"main:FieldDefComponent/Pieces": ["\ueb2b\u0121\u000e\r", "\ueb8f\u0121\u0011\u0005",
                                               "\uebf3\u0121\u0002\u0003", "\uec55\u0121\u0007\b"],
             "main:FieldDefComponent/Buildings": ["\ueb2b\u0121\u000e\r\u0002\u0000\u0000\u0000\u0000\u0000",
                                                  "\ueb8f\u0121\u0011\u0005\u0003\u0000\t\u0000\u0000\u0000"]})",
         R"({"main:FieldDefComponent/Pieces": ["\ueb2a\u0121\u000e\r", "\ueb8f\u0121\u0011\u0005",
                                               "\uebf2\u0121\u0002\u0003", "\uec55\u0121\u0007\b"]})"},
        {3031,
         R"({"main:QuestSaveComponent/ActiveQuests": [
                 {"Data": ["\u000b559_HitTree\u0002\u0000\u0014\u0000", "\u000b559_HitTree\u0002\u0000\u0013\u0000"]},
                 {"Data": ["\u000bL41_HitTree\u0003\u0000\u0000\u0000", "\u000bL41_HitTree\u0003\u0000d\u0000"]},
                 {"Data": ["\u0001a\u0002\u0000\u0000\u0000", "\u0001a\u0002\u0000\u0014\u0000"]}]})",
         R"({"main:QuestSaveComponent/ActiveQuests": [
                 {"Data": ["\u000b559_HitTree\u0002\u0000\u0014\u0000", "\u000b559_HitTree\u0002\u0000\t\u0000"]},
                 {"Data": ["\u000bL41_HitTree\u0003\u0000\u0000\u0000", "\u000bL41_HitTree\u0003\u0000\f\u0000"]},
                 {"Data": ["\u0001a\u0002\u0000\u0000\u0000", "\u0001a\u0002\u0000\u0014\u0000"]}]})"},
    };
    for (const auto& [version, before, after] : cases) {
        Json save = Save(before);
        ApplyStep(version, save);
        ExpectHolds(save, Json::parse(after), version);
    }
    constexpr int kMonuments = 3010;  // This step has a test of its own.
    for (const auto& step : DocumentSteps())
        EXPECT_TRUE(step.version == kMonuments || std::ranges::count(cases, step.version, &Case::version) > 0)
            << "the step from " << step.version << " needs a small save before and after it";
    DeviceClock::Release();
}

TEST(OldSaves, KeepOnlyOneWonderOfEachKind) {
    const std::pair<const char*, Case> cases[] = {
        {"the one that is done, and crystals for the others",
         {3010,
          R"({"main:FogSaveComponent/CompleteFogs": "Fog 402",
              "main:FieldDefComponent/Pieces": ["1000190:9,9,1", "1000191:2,2,1;5,5,1;12,2,1"],
              "main:FieldDefComponent/Rewards": ["2,2,1,3,0", "5,5,1,3,1", "12,2,1,3,0"]})",
          R"({"main:FieldDefComponent/Pieces": ["1000191:5,5,1"], "main:FieldDefComponent/Rewards": ["5,5,1,3,1"],
              "CompensationsComponent/CompensationDefs": ["MonumentMigration;Crystals:370;"]})"}},
        {"the one that rests longer",
         {3010,
          R"({"main:FogSaveComponent/CompleteFogs": "Fog 7_1", "main:FieldDefComponent/Pieces": ["1000291:2,2,1;5,5,1"],
              "main:FieldDefComponent/Rewards": ["2,2,1,3,0", "5,5,1,3,0"],
              "main:FieldDefComponent/Lives": ["0,2,2,1,0,0,1,500", "0,5,5,1,0,0,1,300"]})",
          R"({"main:FieldDefComponent/Pieces": ["1000291:5,5,1"], "CompensationsComponent": null,
              "main:FieldDefComponent/Lives": ["0,5,5,1,0,0,1,300"]})"}},
        {"the one without a record of its rest",
         {3010,
          R"({"main:FogSaveComponent/CompleteFogs": "Fog 7_1", "main:FieldDefComponent/Pieces": ["1000291:2,2,1;5,5,1"],
              "main:FieldDefComponent/Rewards": ["2,2,1,3,0", "5,5,1,3,0"],
              "main:FieldDefComponent/Lives": ["0,2,2,1,0,0,1,500"]})",
          R"({"main:FieldDefComponent/Pieces": ["1000291:5,5,1"]})"}},
        {"none under fog",
         {3010,
          R"({"main:FogSaveComponent/CompleteFogs": "Fog 7_1",
              "main:FieldDefComponent/Pieces": ["1000391:2,2,1", "5:1,1,1", "1000291:3,3,1"]})",
          R"({"main:FieldDefComponent/Pieces": ["5:1,1,1", "1000291:3,3,1"]})"}},
        {"the site that is nearer to its end",
         {3010,
          R"({"main:FogSaveComponent/CompleteFogs": "Fog 13_1", "main:FieldDefComponent/Pieces": ["1000490:2,2,1;5,5,1"],
              "main:FieldDefComponent/Buildings": ["1000490,2,2,1,1,100", "1000490,5,5,1,3,50"]})",
          R"({"main:FieldDefComponent/Pieces": ["1000490:5,5,1"],
              "main:FieldDefComponent/Buildings": ["1000490,5,5,1,3,50"],
              "main:FieldDefComponent/UpgradeablePieces": ["1000490,5,5,1,4,0"]})"}},
        {"kites in place of retired ones",
         {3010,
          R"({"main:FieldDefComponent/Pieces": ["21000191:7,7,1;8,8,1", "5:3,3,1"],
              "main:FieldDefComponent/UnlockPieces": "21000191,5",
              "CodexSaveComponent/Data": {"21000101": "21000101:0;21000191:1;"}})",
          R"({"main:FieldDefComponent/Pieces": ["5:3,3,1", "21000116:7,7,1;8,8,1"],
              "main:FieldDefComponent/UnlockPieces": "5,21000116",
              "CodexSaveComponent/Data": {"21000101": "21000101:0;21000116:1;"}})"}},
    };
    for (const auto& [stays, of] : cases) {
        SCOPED_TRACE(stays);
        Json save = Save(of.before);
        ApplyStep(of.version, save);
        ExpectHolds(save, Json::parse(of.after), of.version);
    }
}

TEST(OldSaves, GetMissingPlinthsByAirShip) {
    Json save = Save(R"({"main:FogSaveComponent/CompleteFogs": "Fog 16_1", "main:FieldDefComponent/Pieces": ["5:1,1,1"],
                         "main:AirShipSaveComponent/AirShips": null})");
    ApplyStep(3010, save);
    const auto& ships = save[Place("main:AirShipSaveComponent/AirShips")];
    ASSERT_EQ(ships.size(), 1u);
    AirShipSaveItem ship;
    ASSERT_TRUE(ship.Deserialize(ships[0].get<std::string>()));
    EXPECT_EQ(ship.Payload, (OrderedMap<int, int>{{PieceType::EMFake, 1}}));
    const float x = ship.Position.x - 43, y = ship.Position.y + 4;
    EXPECT_GE(x * y, 1) << "on one side in both directions";
    EXPECT_LE(std::max(std::abs(x), std::abs(y)), 3.001F);
}

// The cases below are written in the readable form of saves before version 3026, and converted to today's form.
Json PackedJson(const char* members) {
    Json save = Save(members);
    for (const int version : {3026, 3027, 3028}) ApplyStep(version, save);
    return save;
}
std::shared_ptr<UserProfile> Profile(const char* members) {
    auto profile = DefaultProfileBuilder::Create();
    Json document, packed = PackedJson(members);
    WriteRecord(*profile, document);
    document[Place("UserPurchasesComponent/Purchases")] = Json::array();
    const auto all = Json::parse(members);
    for (const auto& [name, value] : all.items()) document[Place(name)] = packed[Place(name)];
    profile = New<UserProfile>();
    const auto read = ReadRecord(document, *profile);
    EXPECT_TRUE(read) << read.error();
    DefaultProfileBuilder::SetupComponents(*profile);
    return profile;
}

TEST(OldSaves, EachProfileStepConvertsItsExamplesAsExpected) {
    const Case cases[] = {
        {490,
         R"({"main:FieldDefComponent/Pieces": ["2001:1,1,1", "1000001:2,2,1"],
             "main:FieldDefComponent/Rewards": ["1,1,1,3,0,2001,1,1000001,2"],
             "CodexSaveComponent/Data": {"2001": "2001:0;2002:1;", "5000": "2001:0;"},
             "MarketSaveComponent/Slots": ["0,1,1,2001,5,2"]})",
         R"({"main:FieldDefComponent/Pieces": ["1000001:1,1,1", "1000001:2,2,1"],
             "main:FieldDefComponent/Rewards": ["1,1,1,3,0,1000001,3"],
             "CodexSaveComponent/Data": {"1000001": "1000001:0;1000002:1;", "5000": "2001:0;"},
             "MarketSaveComponent/Slots": ["1,1,1,1000001,5,2"]})"},
        {522, R"({"MarketSaveComponent/Slots": ["1,1,1,2100,5,2"]})",
         R"({"MarketSaveComponent/Slots": ["1,1,1,1000100,5,2"]})"},
        {560,
         R"({"FogSaveComponent/CompleteFogs": "22,11,0;20,18,0;9,9,9",
             "FogSaveComponent/InprogressFogs": ["25,23,8,0", "5,9,9,9"]})",
         R"({"FogSaveComponent/CompleteFogs": "Fog 1;Fog 14;9,9,9",
             "FogSaveComponent/InprogressFogs": ["25,Fog 2", "5,9,9,9"]})"},
        {604,
         R"({"CodexSaveComponent/Data": {"3000601": "3000605:0;"},
             "QuestSaveComponent/FinishedQuests": ["128_CreatePiece_NPC_F3"],
             "QuestSaveComponent/ActiveQuests": [
                 {"Data": ["\u0016129_CreatePiece_NPC_F4\u0001\u0000\u0000\u0000"]}]})",
         R"({"QuestSaveComponent/FinishedQuests": ["128_CreatePiece_NPC_F3", "129_CreatePiece_NPC_F4",
                                                   "130_CreatePiece_NPC_F"],
             "QuestSaveComponent/ActiveQuests": []})"},
        {716, R"({"main:OrdersSaveComponent/Orders": ["RC_A,1,2,0,0,0,0"]})",
         R"({"main:OrdersSaveComponent/Orders": []})"},
        {724, R"({"main:OrdersSaveComponent/Orders": ["A,1,2,0,0,0,0", "B,1,3,0,0,0,0", "C,1,1,0,0,0,0"]})",
         R"({"main:OrdersSaveComponent/Orders": ["A,1,1,0,0,0,0", "B,1,2,0,0,0,0", "C,1,1,0,0,0,0"]})"},
        {731,
         R"({"main:FieldDefComponent/Pieces": ["5001:1,1,1;2,2,1", "7:3,3,1"],
             "main:FieldDefComponent/Rewards": ["1,1,1,3,0,7,1", "3,3,1,3,0,7,1"],
             "main:FieldDefComponent/Lives": ["1,2,2,1,0,0,0,0", "1,3,3,1,0,0,0,0"]})",
         R"({"main:FieldDefComponent/Pieces": ["5010:1,1,1;2,2,1", "7:3,3,1"],
             "main:FieldDefComponent/Rewards": ["3,3,1,3,0,7,1"],
             "main:FieldDefComponent/Lives": ["1,3,3,1,0,0,0,0"]})"},
        {1312, R"({"CodexSaveComponent/Data": {"7200101": "7200101:0;7200105:0;7200106:1;"}})",
         R"({"CodexSaveComponent/Data": {"7200101": "7200101:0;7200106:1;"}})"},
        {1389, R"({"CodexSaveComponent/Data": {"9000201": "9000200:0;"}})",
         R"({"CodexSaveComponent/Data": {"9000201": ""}})"},
        {1881,
         R"({"FieldDefComponent/UnlockPieces": "1,2", "FogSaveComponent/CompleteFogs": "Fog 1",
             "main:FieldDefComponent/UnlockPieces": "3", "main:OrdersSaveComponent/Orders": ["A,1,2,0,0,0,0"]})",
         R"({"FieldDefComponent": null, "FogSaveComponent": null, "main:FieldDefComponent/UnlockPieces": "1,2",
             "main:FogSaveComponent/CompleteFogs": "Fog 1", "main:OrdersSaveComponent/Orders": null})"},
        {1882,
         R"({"main:AirShipSaveComponent/AirShips": ["1,2;3000408,2,3000407,1"],
             "main:FieldDefComponent/Pieces": ["3000306:1,1,1"], "MarketSaveComponent/Slots": ["1,1,1,3000306,5,2"],
             "CodexSaveComponent/Data": {"3000301": "3000301:0;3000306:1;", "3000401": "3000408:1;"},
             "CodexSaveComponent/State": 1})",
         R"({"main:AirShipSaveComponent/AirShips": ["1,2;3000407,3"],
             "main:FieldDefComponent/Pieces": ["3000305:1,1,1"], "MarketSaveComponent/Slots": ["1,1,1,3000305,5,2"],
             "CodexSaveComponent/Data": {"3000301": "3000301:0;"}, "CodexSaveComponent/State": 0})"},
        {1893, R"({"UserPurchasesComponent/Purchases": ["45,3,1,2,3"]})",
         R"({"UserPurchasesComponent/Purchases": ["45,75,1,2,3", "46,75,0,0,0"]})"},
        {1894, R"({"main:QuestSaveComponent/FinishedQuests": ["1", "159_CreatePiece_NPC_D8"]})",
         R"({"main:QuestSaveComponent/FinishedQuests": ["1"]})"},
        {2006, R"({"main:FieldDefComponent/Pieces": ["3000608:1,1,1"]})",
         R"({"main:FieldDefComponent/Pieces": ["3000607:1,1,1"]})"},
        {2021,
         R"({"main:QuestSaveComponent/FinishedQuests": ["31_CreatePiece_B3", "1"],
             "main:QuestSaveComponent/ActiveQuests": [
                 {"Data": {"Quest": {"Id": "86_HitTree", "State": 1, "ActiveTasksOrder": 0}, "Tasks": []}},
                 {"Data": {"Quest": {"Id": "31_CreatePiece_B3", "State": 1, "ActiveTasksOrder": 0}, "Tasks": []}}]})",
         R"({"main:QuestSaveComponent/FinishedQuests": ["1"],
             "main:QuestSaveComponent/ActiveQuests": [
                 {"Data": {"Quest": {"Id": "31_CreatePiece_B3", "State": 1, "ActiveTasksOrder": 0}, "Tasks": []}}]})"},
        {2331, R"({"main:QuestSaveComponent/FinishedQuests": ["153_CreatePiece_CM"]})",
         R"({"main:QuestSaveComponent/FinishedQuests": []})"},
        {2617,
         R"({"main:FogSaveComponent/CompleteFogs": "Fog 14_1", "main:FieldDefComponent/Pieces": ["7:1,1,1"],
             "main:FieldDefComponent/Loops": ["19000402,1", "19000404,1", "19000406,1"]})",
         R"({"main:AirShipSaveComponent/AirShips": ["43,-4;19000402,1"],
             "main:FieldDefComponent/Loops": ["19000402,7", "19000404,15", "19000406,-1"]})"},
        {2617,
         R"({"main:FogSaveComponent/CompleteFogs": "Fog 14_1", "main:FieldDefComponent/Pieces": ["19000404:1,1,1"]})",
         R"({"main:AirShipSaveComponent/AirShips": []})"},
        {2656,
         R"({"main:FieldDefComponent/Pieces": ["7200101:1,1,1", "7200102:2,2,1", "7100104:3,3,1"],
             "CodexSaveComponent/Data": {"7200101": "7200101:0;7200102:0;"}})",
         R"({"main:FieldDefComponent/Pieces": ["7200102:1,1,1", "7200103:2,2,1", "7100105:3,3,1"],
             "CodexSaveComponent/Data": {"7200101": "7200101:0;7200102:0;"}})"},
        {3000,
         R"({"UserPurchasesComponent/Purchases": ["60,7,0,0,0"], "main:FieldDefComponent/VIPIslandState": "2",
             "main:OrdersSaveComponent/Orders": ["A,1,0,0,0,0,0", "B,1,1,0,0,0,0", "C,1,2,0,0,0,0", "D,1,4,0,0,0,0"]})",
         R"({"UserSettingsComponent/ReplaceCompensationAccepted": true,
             "main:FieldDefComponent/VIPIslandState": "Island1:2",
             "main:OrdersSaveComponent/Orders": ["C,1,3,0,0,0,0", "D,1,4,0,0,0,0"]})"},
        {3001, R"({"main:FieldDefComponent/Pieces": ["3100001:1,1,1"]})",
         R"({"main:FieldDefComponent/Pieces": ["7500101:1,1,1"]})"},
        {3002, R"({"CodexSaveComponent/Data": {"3000601": "3000601:0;3000600:0;", "3000100": "3000100:0;"}})",
         R"({"main:FieldDefComponent/UnlockPieces": "3000600"})"},
        {3003,
         R"({"main:FieldDefComponent/Pieces": ["17000110:1,1,1", "17000912:2,2,1"],
             "BaseInformationSaveComponent/MatchesCounter": "8;3",
             "CodexSaveComponent/Data": {"3000701": "3000700:0;"},
             "main:QuestSaveComponent/FinishedQuests": ["258_UseWorker"],
             "main:QuestSaveComponent/ActiveQuests": [
                 {"Data": {"Quest": {"Id": "152_CreatePiece_E10", "State": 1, "ActiveTasksOrder": 0}, "Tasks": []}}]})",
         R"({"main:FieldDefComponent/Pieces": ["18000102:1,1,1", "18000906:2,2,1"],
             "BaseInformationSaveComponent/MatchesCounter": "8;0.375",
             "main:QuestSaveComponent/FinishedQuests": ["258_UseWorker", "263_CreatePiece_NPC_G8", "152_CreatePiece_E10",
                                                        "264_CreatePiece_EM"],
             "main:QuestSaveComponent/ActiveQuests": []})"},
        {3004, R"({"main:QuestSaveComponent/FinishedQuests": ["76_CreatePiece_NPC_C"]})",
         R"({"main:QuestSaveComponent/FinishedQuests": ["76_CreatePiece_NPC_C", "269_CreatePiece_NPC_C6"]})"},
        {3006, R"({"CodexSaveComponent/Data": {"3000100": "3000100:0;", "3000101": "3000101:1;"}})",
         R"({"CodexSaveComponent/Data": {"3000101": "3000101:1;3000100:0;"}})"},
    };
    for (const auto& [version, before, after] : cases) {
        const auto profile = Profile(before);
        const auto steps = ProfileSteps();
        std::ranges::find(steps, version, &Step<UserProfile>::version)->change(*profile);
        Json written, packed = PackedJson(after), expected = Json::parse(after);
        WriteRecord(*profile, written);
        for (const auto& [name, value] : expected.items()) expected[name] = packed[Place(name)];
        ExpectHolds(written, expected, version);
    }
}

TEST(OldSaves, GetSilverMistExactlyWhereTheTableHasIt) {
    const auto profile = Profile(R"({"main:FieldDefComponent/Pieces": ["98000002:1,1,1", "7:2,2,1"]})");
    ProfileSteps().back().change(*profile);
    const auto& pieces = *profile->Field()->GetComponent<FieldDefComponent>()->Pieces;
    ASSERT_EQ(pieces.size(), 2u);
    const auto& mists = pieces.back();
    EXPECT_EQ(mists.Id, PieceType::Mist);
    ASSERT_FALSE(mists.Positions.empty());
    std::vector<BoardPosition> known;
    for (const auto& mist : MistDef::AllOf("main")) known.push_back(mist.Position.SetZ(BoardLayer::Piece));
    EXPECT_EQ(mists.Positions, known) << "or no silver light would ever lift them";
}

TEST(OldSaves, RecordTheVersionsTheyWereConvertedFrom) {
    const auto read = [](int version, const Json& history) {
        Json document;
        WriteRecord(*DefaultProfileBuilder::Create(), document);
        document["SystemVersion"] = version;
        document["VersionsHistory"] = history;
        document[Place("TutorialSaveComponent/Complete")] = {3};
        return *ReadProfile(Bson::Write(document));
    };
    using History = std::optional<std::vector<int>>;
    constexpr int kToday = UserProfile::PROFILE_VERSION;
    EXPECT_EQ(read(3029, nullptr)->VersionsHistory, History({3029, kToday}));
    EXPECT_EQ(read(3028, {2990, 3028})->VersionsHistory, History({2990, 3028, kToday}));
    EXPECT_GT(read(3029, nullptr)->BaseInformation()->UpdateTimestamp, 0);
    for (const int version : {0, kToday}) {
        const auto today = read(version, nullptr);
        EXPECT_FALSE(today->VersionsHistory) << version;
        EXPECT_EQ(today->BaseInformation()->UpdateTimestamp, 0) << version;
    }
}

// The save contains each kind of value at least once.
TEST(OldSaves, AreLoadedWithoutALoss) {
    const std::string file = "tests/profile/save_3032.json";
    const Json save = Json::parse(std::ifstream(file));
    const auto read = ReadProfile(Bson::Write(save));
    ASSERT_TRUE(read) << file
                      << " has a value that the game can't read any more, and players would lose it. Convert it in "
                      << "a migration step in src/old_saves/document_steps.cpp.\n"
                      << read.error().ToString();
    Json loaded;
    WriteRecord(**read, loaded);
    for (const auto& change : Json::diff(save, loaded))
        if (change["op"] == "remove")
            ADD_FAILURE() << change["path"] << "\nPlayers would lose this. If a migration step removes it on purpose, "
                          << "remove it from " << file << ", too.";
}

struct OldGame : testing::Test {
    Json save = Json::parse(std::ifstream("tests/profile/save_1882.json"));
    void Store() const {
        ASSERT_TRUE(ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID)->Save(Bson::Write(save)));
    }
    void Begin() const {
        Store();
        ApplicationInitializer::Launch();
        RunUntilOpen();
    }
    static int Count(int piece) {
        const auto logic = BoardService::Current()->FirstBoard()->BoardLogic();
        return static_cast<int>(logic->PositionsCache()->GetPiecePositionsByType(piece).size());
    }
    static int Balance(std::string_view currency) {
        return ProfileService::Current()->CurrentProfile()->GetStorageItem(currency).Amount;
    }
};

TEST_F(OldGame, OldestReadableSaveKeepsItsPiecesBalancesAndQuests) {
    Begin();
    const std::pair<int, int> pieces[] = {{PieceType::A1, 3},      {PieceType::A3, 1},    {PieceType::NPC_A1, 3},
                                          {PieceType::NPC_C5, 1},  {PieceType::Soft3, 2}, {PieceType::PR_C1, 3},
                                          {PieceType::Worker1, 1}, {PieceType::HL2_A, 1}, {PieceType::OB4_D, 1},
                                          {PieceType::BM, 1},      {PieceType::MN_C, 1}};
    for (const auto& [piece, count] : pieces) EXPECT_EQ(Count(piece), count) << PieceType::Parse(piece);
    const std::pair<std::string_view, int> balances[] = {
        {Currency::Level, 9}, {Currency::Coins, 868}, {Currency::Mana, 190}, {Currency::EventEnergy, 75}};
    for (const auto& [currency, amount] : balances) EXPECT_EQ(Balance(currency), amount) << currency;
    std::vector<int> cargo;
    for (const auto& ship : Saved<AirShipSaveComponent>()->Items)
        for (const auto& [piece, count] : ship.Payload) cargo.push_back(piece);
    EXPECT_EQ(cargo, (std::vector<int>{PieceType::NPC_D7, PieceType::AMFake}));
    EXPECT_EQ(Saved<CompensationsComponent>()->Owed.at(0).Serialize(), "MonumentMigration;Crystals:170;");
    const auto quest = GameData<QuestsDataManager>()->GetActiveQuestById("L6_HitTree");
    ASSERT_TRUE(quest);
    EXPECT_EQ(dynamic_cast<TaskCounterEntity&>(*quest->FirstTask()).CurrentValue(), 7);
}

struct Snapshots : IProfileSnapshotManager {
    std::string sent;
    void UploadSnapshot(std::string bson, const std::string& clientId, int profileVersion, int systemVersion) override {
        sent += bson + clientId + std::to_string(profileVersion) + std::to_string(systemVersion);
    }
};
TEST_F(OldGame, OriginalSaveIsUploadedOnceBeforeItsMigration) {
    Store();
    const auto snapshots = New<Snapshots>();
    ProfileSnapshotService::SetManager(snapshots);
    for (int starts = 0; starts < 2; ++starts) {
        New<ProfileInitComponent>()->Execute();
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
    }
    EXPECT_EQ(snapshots->sent, Bson::Write(save) + save["ClientID"].get<std::string>() + "7311882");
}

TEST_F(OldGame, TooOldSaveIsSetAsideAndThePlayerGetsAMessage) {
    // In this version, the only island was saved together with the player's data.
    save["SystemVersion"] = 1881;
    auto& parts = save["ComponentsCache"];
    const Json island = parts["MainFieldSaveComponent"]["ComponentsCache"];
    parts.erase("MainFieldSaveComponent");
    parts.update(island);
    Begin();
    const auto* message = UIService::Current()->GetShowedModel<Message>();
    ASSERT_TRUE(message);
    EXPECT_EQ(message->Title, "A new island");
    EXPECT_EQ(Balance(Currency::Level), 1);
    int kept = 0;
    for (const auto& file : std::filesystem::directory_iterator(StorageBinaryFileDataMapper::RootDir()))
        kept += Files::Read(file.path()) == Bson::Write(save);
    EXPECT_EQ(kept, 2) << "the save and its copy";
}
}  // namespace
