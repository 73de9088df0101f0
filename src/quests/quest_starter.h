// Says which quests may start, and when. See QuestsDataManager::CheckConditions.
#pragma once
#include <vector>
#include "quests/start_conditions.h"

enum class QuestStarterMode {
    Once,       // each of its quests once for good
    Recurring,  // its first quest, whenever no other small errand is open
    Restart,    // nothing does this yet
};

struct QuestStarterEntity : IECSSerializeable {
    std::string Id;  // also of the conversation that offers the quests
    QuestStarterMode Mode = QuestStarterMode::Once;
    std::vector<std::string> QuestToStartIds;
    std::vector<std::shared_ptr<QuestStartConditionComponent>> Conditions;  // all must hold
    bool AllowSilentComplete = false;  // what is done already is finished without a word, and without a reward

    void Describe(Members& m) override {
        m("Id", Id)("Mode", Mode)("QuestToStartIds", QuestToStartIds)("Conditions", Conditions);
        m("AllowSilentComplete", AllowSilentComplete);
    }
};
