// The saved quests of one island.
#pragma once
#include "profile/saved_part.h"

struct QuestSaveData {
    std::vector<std::string> Data;  // Packed texts: first the quest, then its tasks.
    void Describe(Members& m) { m("Data", Data); }
};

struct QuestSaveComponent : SavedPart<QuestSaveComponent> {
    // Seconds since 1970 in local time, not in UTC. 0 if the timer isn't running.
    std::int64_t DailyTimerStart = 0;
    std::vector<std::string> FinishedQuests;
    std::vector<QuestSaveData> ActiveQuests, PendingRecurringQuests;
    std::vector<std::string> PendingRecurringStarterIds;
    int DailyQuestRewardIndex = 0, DailyQuestCompletedCount = 0;
    void Describe(Members& m) override;
    void Collect() override;
};
