#include "quests/quest_save.h"
#include "quests/quests_data_manager.h"

namespace {
const InRecords<QuestSaveComponent> registered("QuestSaveComponent");
}

void QuestSaveComponent::Collect() {
    if (const auto quests = GameData<QuestsDataManager>(); quests && quests->IsLoaded()) quests->Save(*this);
}
void QuestSaveComponent::Describe(Members& m) {
    m("DailyTimerStart", DailyTimerStart)("FinishedQuests", FinishedQuests)("ActiveQuests", ActiveQuests);
    m("PendingRecurringQuests", PendingRecurringQuests)("PendingRecurringStarterIds", PendingRecurringStarterIds);
    m("DailyQuestRewardIndex", DailyQuestRewardIndex)("DailyQuestCompletedCount", DailyQuestCompletedCount);
}
