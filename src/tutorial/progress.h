// The player's saved progress in the tutorial. A step counts as started once it has begun for the first time, and as
// completed when it has ended for good. Other modules use core/lessons.h.
#pragma once
#include "core/lessons.h"
#include "core/queue.h"
#include "engine/base/signal.h"
#include "profile/saved_part.h"

struct TutorialSaveComponent : SavedPart<TutorialSaveComponent> {
    // Null in a new game, and in saves that are older than the tutorial.
    std::optional<std::vector<int>> Complete, Started;
    void Describe(Members& m) override { m("Complete", Complete)("Started", Started); }
};

class TutorialDataManager : public ITutorialProgress {
public:
    // True in the game. Tests run without the tutorial, unless they set this.
    static inline bool IsEnabled = false;
    // Uses the current profile. If the profile is older than the tutorial, all lessons count as completed, except those
    // that never end: Islands, Buttons and Camera.
    TutorialDataManager();
    static Handle<TutorialDataManager> Current();

    bool IsCompeted(int step) const override;
    bool IsStarted(int step) const override;
    void SetCompleted(int step);
    void SetStarted(int step);
    void Forget(int step);  // The step counts as never started, and will be shown again.

    Signal<int> OnStarted;  // Raised when a step starts for the first time.
};

// A condition for queued actions that must wait for tutorial steps.
struct TutorialQueueConditionComponent : QueueConditionComponent {
    enum class TutorialState { Unknown, Completed, NotStartedOrCompleted };
    TutorialQueueConditionComponent(std::vector<int> ids, TutorialState state)
        : TutorialIds(std::move(ids)), TargetState(state) {}
    std::vector<int> TutorialIds;
    TutorialState TargetState;
};
class TutorialConditionProcessorComponent
    : public ConditionProcessor<TutorialQueueConditionComponent, ConditionProcessorSystemComponent> {
    bool IsMet(const TutorialQueueConditionComponent& condition) const override;
};
