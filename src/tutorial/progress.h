// How far the player has come with the lessons. A step is started when it has shown itself once, and completed when it
// is over for good. The rest of the game asks through core/lessons.h.
#pragma once
#include "core/lessons.h"
#include "core/queue.h"
#include "engine/base/signal.h"
#include "profile/saved_part.h"

struct TutorialSaveComponent : SavedPart<TutorialSaveComponent> {
    std::optional<std::vector<int>> Complete, Started;  // none: the game is older than the lessons
    void Describe(Members& m) override { m("Complete", Complete)("Started", Started); }
};

class TutorialDataManager : public ITutorialProgress {
public:
    static inline bool IsEnabled = false;  // the game teaches; tests and sights only where they say so
    // For the profile that is played now. Who played before there were lessons needs none.
    TutorialDataManager();
    static Handle<TutorialDataManager> Current();

    bool IsCompeted(int step) const override;
    bool IsStarted(int step) const override;
    void SetCompleted(int step);
    void SetStarted(int step);
    void Forget(int step);  // it will be shown again

    Signal<int> OnStarted;  // once for each step
};

// For queued actions that have to wait for lessons.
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
