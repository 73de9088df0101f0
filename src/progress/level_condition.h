// Lets a queued action wait until the player reaches a level:
//     action->AddCondition(LevelCondition(5));
#pragma once
#include "core/queue.h"
#include "progress/levels.h"

struct LevelCondition : QueueConditionComponent {
    explicit LevelCondition(int level) : TargetLevel(level) {}
    int TargetLevel;
};
class LevelConditionProcessor : public ConditionProcessor<LevelCondition, ConditionProcessorSystemComponent> {
    bool IsMet(const LevelCondition& condition) const override {
        const auto levels = GameData<LevelsDataManager>();
        return levels && levels->Level() >= condition.TargetLevel;
    }
};
