// Opens the game with one lesson of the tutorial left to do, on an island with the pieces that the lesson needs.
//     LessonIsland::Of(12).Open();
#pragma once
#include <algorithm>
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "economy/currency_helper.h"
#include "pieces/touch_reaction.h"
#include "profile/user_purchases.h"
#include "quests/quests_data_manager.h"
#include "support/opened_game.h"
#include "tutorial/progress.h"
#include "tutorial/step.h"
#include "world/buildings/building.h"

using Placed = std::vector<std::pair<int, std::vector<BoardPosition>>>;

// Makes the save of a player who has done all lessons but one.
struct TaughtPlayer {
    Placed Pieces;
    int Lesson = 0;  // The lesson left to do. 0: none.
    int Fogs = 9;    // Number of cleared fogs, 9 at most.
    int Level = 7;
    int Builders = 2;

    std::shared_ptr<UserProfile> Profile() const {
        const std::vector<std::string> fogs{"Fog 1_1", "Fog 2_1", "Fog 3_1", "Fog 4_1", "Fog 5_1",
                                            "Fog 6_1", "Fog 7_1", "Fog 8_1", "Fog 402"};
        // The last game may still be saving in the background; this waits for it.
        if (const auto before = ProfileService::Current()) before->UploadCurrentProfile(BackendUploadMode::NoUpload);
        PieceType::Init();
        const auto profile = DefaultProfileBuilder::Create();
        profile->GetStorageItem("Level").Amount = Level;
        profile->GetStorageItem("Worker").Amount = Builders;
        profile->Field()->GetComponent<FogSaveComponent>()->SetCompleteFogIds({fogs.begin(), fogs.begin() + Fogs});
        auto& there = profile->Field()->GetComponent<FieldDefComponent>()->Pieces.emplace();
        for (const auto& [type, cells] : Pieces) there.push_back({{}, type, cells});
        auto& known = profile->GetComponent<TutorialSaveComponent>()->Complete.emplace();
        for (const int lesson : TutorialScript::Ids())
            if (lesson != Lesson) known.push_back(lesson);
        return profile;
    }
};

struct LessonIsland {
    int lesson;
    // Name of the screenshot: ./test --picture lesson-SIGHT FILE
    const char* sight;
    Placed pieces;
    const char* quest = "";  // Quest that is started when the game is open. Empty: none.
    int fogs = 9, level = 7;
    void (*begin)() = [] {};  // Makes the lesson begin.

    void Open() const {
        TaughtPlayer player{pieces, lesson, fogs, level};
        if (lesson == 4) player.Builders = 0;
        for (const auto& [type, cells] : Placed{{PieceType::NPC_A, {{19, 13, 1}}},
                                                {PieceType::PR_C4, {{22, 11, 1}}},
                                                {PieceType::A3, {{24, 12, 1}}},
                                                {PieceType::A1, {{21, 13, 1}}}})
            if (IsFree(cells[0])) player.Pieces.push_back({type, cells});
        TutorialDataManager::IsEnabled = true;
        OpenGame(player.Profile());
        if (*quest) GameData<QuestsDataManager>()->StartQuests({quest});
        begin();
    }
    bool IsFree(BoardPosition cell) const {
        return std::ranges::none_of(pieces, [&](auto& placed) { return std::ranges::count(placed.second, cell) > 0; });
    }

    static Handle<Piece> At(BoardPosition cell) {
        return BoardService::Current()->FirstBoard()->BoardLogic()->GetPieceAt(cell);
    }
    static void Build(BoardPosition cell) { At(cell)->GetComponent<PieceStateComponent>()->Work(); }
    static void WorkWithoutEnergy() {
        CurrencyHelper::Spend({"Energy", CurrencyHelper::Balance("Energy")});
        At({22, 14, 1})->GetComponent<TouchReactionComponent>()->Touch({22, 14, 1});
    }

    static const std::vector<LessonIsland>& All() {
        using namespace PieceType;
        static const std::vector<LessonIsland> all{
            {3, "fog", {}, "2_ClearFog", 0, 1},
            {4, "builders", {{Worker1, {{24, 14, 1}, {25, 14, 1}}}}, "4_CreatePiece_A2", 1, 2},
            {5, "trees", {{OB1_TT, {{28, 13, 1}, {28, 15, 1}}}, {OB2_TT, {{28, 16, 1}}}}, "3_KillTree", 1, 2},
            {6, "order", {{PR_C5, {{19, 12, 1}, {21, 13, 1}}}}, "65_CompleteOrder", 2, 2},
            {7, "book", {}, "10_OpenChest", 3, 3},
            {8, "market", {}, "21_OpenChest", 3, 3},
            {9, "five", {{A1, {{29, 7, 1}, {28, 8, 1}, {29, 8, 1}, {30, 8, 1}, {29, 9, 1}}}}, "", 4, 4},
            {10, "energy", {{OB1_A, {{22, 14, 1}}}}, "", 4, 4, WorkWithoutEnergy},
            {11, "lottery", {{OB1_A, {{22, 14, 1}}}}, "", 4, 4, WorkWithoutEnergy},
            {12, "orb", {{Boost_CR3, {{18, 9, 1}, {19, 9, 1}, {20, 8, 1}}}, {A4, {{19, 10, 1}, {20, 10, 1}}}}},
            {13, "mine", {{MN_A, {{14, 13, 1}}}}},
            {14, "daily", {}, "92_CreatePiece_NPC_C4"},
            {15, "helper", {{Boost_WR, {{16, 8, 1}}}, {B7Fake, {{16, 9, 1}}}}},
            {16,
             "third-builder",
             {{A8Fake, {{20, 15, 1}, {22, 15, 1}, {24, 15, 1}}}},
             "",
             9,
             9,
             [] {
                 Build({20, 15, 1});
                 Build({22, 15, 1});
             }},
            {17, "plinth", {{AMFake, {{23, 14, 1}}}}, "9_CreatePiece_PR_C5"},
            {18, "retired", {{PR_C1, {{20, 11, 1}, {21, 14, 1}}}}, "524_ConvertProduct", 9, 30},
            {19, "fergal", {}},
            {20, "leftovers", {{SN_A1, {{22, 14, 1}}}}},
            {21, "fallow", {{OB_PR_C, {{22, 14, 1}}}}},
            {22, "parcel", {{HL2_A, {{22, 14, 1}}}}},
            {23, "hurry", {{A5Fake, {{22, 14, 1}}}}, "", 9, 7, [] { Build({22, 14, 1}); }},
            {24, "site", {{A4Fake, {{22, 14, 1}}}}},
        };
        return all;
    }
    static LessonIsland Of(int lesson) {  // Lessons that aren't in All() need no pieces.
        const auto island = std::ranges::find(All(), lesson, &LessonIsland::lesson);
        return island == All().end() ? LessonIsland{lesson, "", {}} : *island;
    }
};
