// Queues actions that cover the island, such as conversations, so that the player first sees new pieces and rewards. A
// queued action runs when all of this is true:
// - No window is open, no fog is being cleared and no merge is running (ui/safe_queue.h).
// - No animation is running.
// - Since the last animation, the player has touched the screen, or three seconds have passed.
// - The player isn't touching the screen now (see RestingHandsConditionProcessor).
// - No lesson hides the main screen.
//
//     LookedAt::Queue("NextLevelWindow", {this, &LevelPanel::Open});
#pragma once
#include "core/queue_conditions.h"

// Met when the player isn't touching the screen, and has seen what is new on the island. Includes
// RestingHandsQueueCondition: don't add both to an action.
struct LookedAtQueueCondition : RestingHandsQueueCondition {};

class LookedAtConditionProcessor : public RestingHandsConditionProcessor {
public:
    LookedAtConditionProcessor(const Ask& is_question_open, Ask is_merging);
    std::type_index ConditionType() const override { return typeid(LookedAtQueueCondition); }
    void OnRegisterEntity(ECSEntity& queue) override;
    // Runs every frame, even if no action waits: an action that is queued later needs to know when the last animation
    // ended.
    bool IsExecuteable() const override { return true; }
    void Execute() override;

private:
    bool IsMet(const RestingHandsQueueCondition& condition) const override;
    // False until the animations with which the island opens have ended.
    bool watches_ = false;
    bool touched_ = false;  // True if the player has touched the screen since the last animation.
    // When an animation last ran, in seconds of Clock::Now(). Empty if none has.
    std::optional<double> last_animation_;
};

struct LookedAt {
    static constexpr double kWindowPause = 6;  // Seconds between two windows that open by themselves.
    // The minimum delay of a queued action, in seconds. After this delay, the animations of new pieces and rewards have
    // started, so the action waits until they have ended.
    static constexpr double kBegin = 0.1;

    // Runs `action` when all conditions at the top of this file are met, but not within `after_windows` seconds after a
    // window has closed, nor within `from_now` seconds from now. Replaces a queued action with the same id.
    static void Queue(std::string id, Later<> action, double after_windows = 0, double from_now = kBegin);
};
