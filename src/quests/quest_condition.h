// Makes a queued action wait until a quest has reached a state:
//
//     action->AddCondition(CheckQuestCondition("16_CompleteOrder", QuestState::New));
#pragma once
#include <algorithm>
#include "core/queue.h"
#include "engine/base/holds.h"
#include "quests/quests_data_manager.h"

struct CheckQuestCondition : QueueConditionComponent {
    CheckQuestCondition(std::string quest, QuestState state) : Target(std::move(quest)), TargetState(state) {}
    std::string Target;
    QuestState TargetState;  // Later states and finished quests count, too.
};
class CheckQuestProcessor : public ConditionProcessor<CheckQuestCondition, ConditionProcessorSystemComponent> {
    bool IsMet(const CheckQuestCondition& condition) const override {
        const auto quests = GameData<QuestsDataManager>();
        if (!quests) return false;
        const auto quest = quests->GetActiveQuestById(condition.Target);
        return quest ? quest->State >= condition.TargetState : Holds(quests->FinishedQuests(), condition.Target);
    }
};
