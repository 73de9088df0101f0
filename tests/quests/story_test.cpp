// Plays the first quests of the story on the real island. The tests raise the events of the player's actions.
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/first_board.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "fields/fogs_data_manager.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "profile/user_purchases.h"
#include "progress/codex.h"
#include "quests/quests_data_manager.h"
#include "support/opened_game.h"
#include "support/storage.h"
#include "world/sky/air_ships.h"

namespace {
struct Story : Storage {
    Story() {
        ApplicationInitializer::Launch();
        RunUntilOpen();
    }
    static QuestsDataManager& Quests() { return *GameData<QuestsDataManager>(); }
    // Steps frames until no window has been open for 400 frames. Closes all windows, such as those for a new level.
    static void Wait() {
        for (int frame = 0, calm = 0; calm < 400; ++frame) {
            const bool open = UIService::Current()->IsAnyOpen();
            calm = open ? 0 : calm + 1;
            if (open && frame % 60 == 59) UIService::Current()->OnBackButtonPress();
            Frame::Step(1 / 60.0);
        }
    }
    // All experience that the player ever got. In these tests it comes only from quests.
    static int Experience() {
        const auto& item = ProfileService::Current()->CurrentProfile()->GetStorageItem(Currency::Experience);
        return item.BoughtAmount + item.EarnedAmount;
    }
    static void Reload() {
        ReloadScene("main");
        while (UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
        RunUntilOpen();
        Wait();
    }
    static void ClearFog(std::string_view uid) {
        auto& fogs = *GameData<FogsDataManager>();
        if (const auto center = fogs.GetFogPositionByUid(uid)) fogs.RemoveFog(*center);
    }
    static void Find(int piece) { GameData<CodexDataManager>()->OnPieceBuilded(piece); }

    // Does one step of the task.
    void Do(const TaskEntity& task) const {
        auto& board = *BoardService::Current()->FirstBoard();
        const auto kind = task.Kind();
        const int example = kind == "TaskOpenChestEntity" ? PieceType::CH1_A : PieceType::OB1_TT;
        const auto piece = New<Piece>(task.PieceId() > 0 ? task.PieceId() : example, &board);
        if (kind == "TaskCreatePieceEntity") {
            Find(task.PieceId());
            board.Events().Raise(PieceReached{task.PieceId()});
        } else if (kind == "TaskClearFogEntity") {
            ClearFog(next_fog);
        } else if (kind == "TaskKillTreeEntity") {
            board.Events().Raise(ObstacleKilled{piece});
        } else if (kind == "TaskHitTreeEntity") {
            board.Events().Raise(WorkStepDone{piece});
        } else if (kind == "TaskOpenChestEntity") {
            board.Events().Raise(ChestOpened{piece});
        } else if (kind == "TaskUseMineEntity") {
            board.Events().Raise(MineUsed{piece});
        } else if (kind == "TaskCompleteOrderEntity") {
            board.Events().Raise(OrderCompleted{});
        } else {
            ADD_FAILURE() << "nobody knows how to do " << kind;
        }
    }
    std::string next_fog;
};

TEST_F(Story, PaysEachOfTheFirst20QuestsOnceEvenIfTheGameReloads) {
    FieldRecords table;
    ASSERT_TRUE(table.Read(*GameDataService::Current(), "quests"));
    const auto ids = table.Ids();
    Wait();
    int earned = Experience();
    for (int n = 0; n < 20; ++n) {
        const auto& id = ids[n];
        SCOPED_TRACE(id);
        if (id == "66_CreatePiece_NPC_B3") {
            Find(PieceType::NPC_B1);
            Wait();
        }
        for (int level = 0; level < 3 && !Quests().GetActiveQuestById(id); ++level) {
            CurrencyHelper::Grant({{Currency::Level, 1}});
            Wait();
        }
        auto quest = Quests().GetActiveQuestById(id);
        ASSERT_TRUE(quest) << "it doesn't begin";
        for (const auto& [currency, amount] : quest->Rewards())
            if (currency == Currency::Experience) earned += amount;
        const auto target = std::dynamic_pointer_cast<TaskCounterEntity>(quest->Tasks()[0])->TargetValue();
        next_fog = id == "2_ClearFog" ? "Fog 1_1" : "Fog " + id.substr(id.rfind('_') + 1) + "_1";
        for (int step = 0; step < target && (quest = Quests().GetActiveQuestById(id)); ++step) {
            Do(*quest->FirstTask());
            // Reloads the game while the reward flies, or in the middle of the task.
            if (n % 4 == 2 && step == 0) Reload();
        }
        Wait();
        EXPECT_TRUE(Quests().IsQuestCompleted(id));
        EXPECT_FALSE(Quests().GetActiveQuestById(id));
        EXPECT_EQ(Experience(), earned);
    }
    Reload();
    EXPECT_EQ(Experience(), earned);
    EXPECT_EQ(Quests().FinishedQuests(), std::vector(ids.begin(), ids.begin() + 20));
}

// The player can clear the last fog only when Tressa is awake. So these quests must pay parts of Tressa's portrait even
// if their fogs were cleared before.
TEST_F(Story, PaysTressasPortraitEvenIfItsFogsWereClearedBefore) {
    Wait();
    for (const char* piece : {"FM", "NPC_F"}) Find(PieceType::Parse(piece));
    for (const char* fog : {"Fog 32_1", "Fog 31_1", "Fog 30_1"}) ClearFog(fog);
    CurrencyHelper::Grant({{Currency::Level, 45}});
    Wait();
    for (const char* quest : {"592_ClearFog_30", "593_ClearFog_31", "594_ClearFog_32"})
        EXPECT_TRUE(Quests().IsQuestCompleted(quest)) << quest;
}

TEST_F(Story, PaysCoinsInsteadOfTressasPortraitIfTressaIsAlreadyAwake) {
    Wait();
    CurrencyHelper::Grant({{Currency::Level, 45}});
    Wait();
    const auto quest = Quests().GetActiveQuestById("594_ClearFog_32");
    ASSERT_TRUE(quest);
    Find(PieceType::NPC_G);
    EXPECT_EQ(std::ranges::count(quest->Rewards(), "Soft4", &CurrencyPair::Currency), 2) << "what its card shows";
    ClearFog("Fog 32_1");
    Wait();
    ASSERT_TRUE(Quests().IsQuestCompleted("594_ClearFog_32"));
    const auto ships = BoardPart<AirShipLogicComponent>();
    EXPECT_FALSE(ships->CheckPayload(PieceType::NPC_G8) || ships->CheckPayload(PieceType::NPC_G9));
    EXPECT_EQ(ships->GetPayloadCountInAllAirships(PieceType::Soft4), 2);
}

TEST_F(Story, BuildersGiveTheirQuestOnlyAfterTheyWakeUp) {
    Wait();
    Do(*Quests().GetActiveQuestById("1_CreatePiece_PR_C4")->FirstTask());
    Wait();
    ClearFog("Fog 2_1");
    Wait();
    ASSERT_TRUE(Quests().IsQuestCompleted("2_ClearFog"));
    EXPECT_FALSE(Quests().GetActiveQuestById("4_CreatePiece_A2"));
    ClearFog("Fog 1_1");  // The builders sleep under this fog.
    Wait();
    EXPECT_TRUE(Quests().GetActiveQuestById("4_CreatePiece_A2"));
}
}  // namespace
