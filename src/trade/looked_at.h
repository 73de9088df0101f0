// What was found has landed, and the player has had a moment to look at it: three seconds, or she has touched
// something and rests; and no lesson has hidden the main screen. Queued actions that cover the island wait for that, as
// praise for a quest and talk. While she plays on without a pause they come between two moves, once finds have landed,
// and in the end wait no longer than for her hands.
//
//     LookedAt::Then("NextLevelWindow", {this, &LevelPanel::Open});
#pragma once
#include "core/queue_conditions.h"

struct LookedAtQueueCondition : RestingHandsQueueCondition {};  // in place of that one

class LookedAtConditionProcessor : public RestingHandsConditionProcessor {
public:
    LookedAtConditionProcessor(const Ask& is_question_open, Ask is_merging);
    std::type_index ConditionType() const override { return typeid(LookedAtQueueCondition); }
    void OnRegisterEntity(ECSEntity& queue) override;
    bool IsExecuteable() const override { return true; }  // what lands before anybody waits counts as well
    void Execute() override;

private:
    bool IsMet(const RestingHandsQueueCondition& condition) const override;
    bool watches_ = false;
    bool touched_ = false;          // since it landed
    std::optional<double> landed_;  // none: nothing was found yet
};

struct LookedAt {
    static constexpr double kBreath = 6;   // seconds of play between two windows that come by themselves
    static constexpr double kBegin = 0.1;  // what comes with the news moves by then

    // At a calm moment, and not sooner than so long after any window, and so long from now. Takes the place of an
    // action of that id.
    static void Then(std::string id, Later<> action, double after_windows = 0, double from_now = kBegin);
};
