// Moments for screenshots: quests and their windows.
#include "board/piece_type.h"
#include "engine/app/moment.h"
#include "quests/quest_dialogs.h"
#include "support/opened_game.h"
#include "ui/ui_manager.h"
#include "windows/quests/quest_window.h"

namespace {
std::shared_ptr<QuestEntity> Begin(const char* id) {
    Moment::Show("main");
    const auto quests = GameData<QuestsDataManager>();
    quests->StartQuests({id});
    return Share(quests->GetActiveQuestById(id).Get());
}
template <class Model>
void UnlockedSight(const char* id, int piece) {
    const auto quest = Begin(id);
    quest->ForceComplete(false);
    UIService::Current()->ShowWindow(Model{{quest, piece}});
    Moment::Frames(120);
}
const Moment quest("quest", [] {
    const auto grapes = Begin("46_CreatePiece_PR_E5");
    UIService::Current()->ShowWindow(QuestWindowModel{grapes, {}});
    Moment::Frames(60);
});
const Moment fog_quest("quest-fog", [] {
    const auto cellar = Begin("518_ClearFog_14");
    UIService::Current()->ShowWindow(QuestWindowModel{cellar, {}});
    Moment::Frames(60);
});
const Moment story("first-quest", [] {  // The beginning of a new game.
    BeginGame(nullptr);
    RunUntilOpen(true);
    Moment::Frames(200);
});
const Moment conversation("conversation", [] {
    Moment::Show("main");
    UIService::Current()->ShowWindow(QuestTalk{.Offer = {"24", {"41_UseWorker"}}});
    Moment::Frames(200);
});
const Moment cards("conversation-cards", [] {
    Moment::Show("main");
    UIService::Current()->ShowWindow(QuestTalk{.Offer = {"28", {"44_CreatePiece_PR_D5", "38_CreatePiece_C3"}}});
    Moment::Frames(200);
});
const Moment thanks("conversation-done", [] {
    const auto quest = Begin("36_CreatePiece_C4");
    quest->ForceComplete(false);
    UIService::Current()->ShowWindow(QuestTalk{.Completed = quest});
    Moment::Frames(200);
});

const Moment paid("conversation-paid", [] {
    Moment::Show("conversation-done");
    Moment::Frames(220);
});

const Moment unlock("unlock", [] { UnlockedSight<CharacterUnlocked>("505_CreatePiece_NPC_B", PieceType::NPC_B); });
const Moment wonder("unlock-wonder", [] { UnlockedSight<MonumentUnlocked>("512_UseMonument", PieceType::AM); });
const Moment find("unlock-find", [] { UnlockedSight<ItemUnlocked>("522_CreatePiece_CR", PieceType::EXT_A9); });
const Moment daily("daily", [] {
    Moment::Show("main");
    GameData<QuestsDataManager>()->StartNewDailyQuest();
    const auto quest = GameData<QuestsDataManager>()->DailyQuest();
    auto& first = dynamic_cast<TaskCounterEntity&>(*quest->ActiveTasks()[1]);
    first.SetCurrentValue(first.TargetValue());
    UIService::Current()->ShowWindow("DailyQuestWindow");
    Moment::Frames(90);
});
const Moment daily_done("daily-done", [] {
    Moment::Show("main");
    GameData<QuestsDataManager>()->StartNewDailyQuest();
    for (const auto& task : std::vector(GameData<QuestsDataManager>()->DailyQuest()->ActiveTasks())) {
        task->State = QuestState::Completed;
        task->SetClaimedState();
    }
    UIService::Current()->ShowWindow("DailyQuestWindow");
    Moment::Frames(90);
});
}  // namespace
