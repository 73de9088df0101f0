// Lets a queued action wait until the player is on a certain island: action->AddCondition(CheckFieldCondition("main"))
#pragma once
#include "core/queue.h"
#include "profile/current_profile.h"
#include "profile/user_profile.h"

struct CheckFieldCondition : QueueConditionComponent {
    explicit CheckFieldCondition(std::string field) : Target(std::move(field)) {}
    std::string Target;  // Name of the island, or GameFieldNames::ANY.
};
class CheckFieldConditionProcessor : public ConditionProcessor<CheckFieldCondition, ConditionProcessorSystemComponent> {
    bool IsMet(const CheckFieldCondition& condition) const override {
        const auto profile = CurrentProfile();
        return condition.Target == GameFieldNames::ANY || (profile && profile->PlayedFieldName() == condition.Target);
    }
};
