// Queued actions may wait for an island: action->AddCondition(CheckFieldCondition("main"))
#pragma once
#include "core/queue.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

struct CheckFieldCondition : QueueConditionComponent {
    explicit CheckFieldCondition(std::string field) : Target(std::move(field)) {}
    std::string Target;  // that is played now, or "any"
};
class CheckFieldConditionProcessor : public ConditionProcessor<CheckFieldCondition, ConditionProcessorSystemComponent> {
    bool IsMet(const CheckFieldCondition& condition) const override {
        const auto profiles = ProfileService::Current();
        const auto profile = profiles ? profiles->CurrentProfile() : nullptr;
        return condition.Target == "any" || (profile && profile->CurrentFieldName() == condition.Target);
    }
};
