// A quest starter: a list of quests, and the conditions for offering them. See QuestsDataManager::CheckConditions().
#pragma once
#include <vector>
#include "quests/start_conditions.h"

enum class QuestStarterMode {
    Once,       // Each quest of the list can be done only once, or once each season.
    Recurring,  // Offers its first quest, a small errand. Only one errand is active at a time.
    Restart,    // Not implemented.
};

struct QuestStarterEntity : IECSSerializeable {
    std::string Id;  // The conversation that offers the quests has the same id.
    QuestStarterMode Mode = QuestStarterMode::Once;
    std::vector<std::string> QuestToStartIds;
    std::vector<std::shared_ptr<QuestStartConditionComponent>> Conditions;  // All must be met.
    // If true, quests whose tasks are done already are finished without a window and without a reward.
    bool AllowSilentComplete = false;

    void Describe(Members& m) override {
        m("Id", Id)("Mode", Mode)("QuestToStartIds", QuestToStartIds)("Conditions", Conditions);
        m("AllowSilentComplete", AllowSilentComplete);
    }
};
