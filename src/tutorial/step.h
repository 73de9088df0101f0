// Steps of the tutorial, also called lessons. A step waits for its start conditions, shows the player what to do, and
// completes when the player has done that. A new step needs a name in core/lessons.h and a few lines in steps/:
//
//     #include "tutorial/conditions.h"   // Conditions for start and end.
//     #include "tutorial/main_screen.h"
//     #include "tutorial/step_kinds.h"   // Base classes.
//
//     class BookTutorialStep : public UIArrowTutorialStep {
//         Handle<SceneObject> Anchor() const override { return MainScreen::Find(UiLockTutorialItem::Codex); }
//     };
//     const InTutorial<BookTutorialStep> book(Lesson::Book, [](BookTutorialStep& step) {
//         step.Name = "book";
//         step.StartWhen(QuestAtLeast("10_OpenChest", QuestState::New));
//         step.CompleteWhen(Never());
//         step.EndWhen(StepStarted(Lesson::Market));
//     });
//
// Steps are created again each time the board is loaded, except completed ones. When a step completes, its connections
// and tweens end, and saving is allowed again. Locks stay: release them in OnComplete().
//
// A step must never get stuck. The game may be closed while a step runs, and the player may have done the task before
// the step starts. If the task can become impossible, use GiveUpWhen().
#pragma once
#include <functional>
#include <memory>
#include <string>
#include "board/board_controller.h"
#include "core/lessons.h"
#include "engine/base/object.h"

class TutorialLogicComponent;

using TutorialCondition = std::function<bool()>;
using TutorialAction = std::function<void()>;

class BaseTutorialStep : public Object {
public:
    int Index = 0;     // Number of the step, see core/lessons.h.
    std::string Name;  // For analytics. Empty: not reported.
    // If true, the step can also start and complete while a window is open, as soon as UpdateHard() is called.
    bool IsIgnoreUi = false;
    // Set this if the step darkens or locks the rest of the island. Only one such step runs at a time.
    bool BlocksIsland = false;
    // If true, the step starts or completes as soon as one of its conditions is true. The actions of all its conditions
    // run then.
    bool IsAnyStartCondition = false;
    bool IsAnyCompleteCondition = false;

    // A step starts when each of its start conditions has been true once, not necessarily at the same time. It
    // completes in the same way. As soon as a condition is true, its action `then` runs and the condition is removed.
    // The condition added last is checked first.
    //
    // A step without start conditions starts at once. A step without complete conditions completes right after its
    // start.
    void StartWhen(TutorialCondition condition, TutorialAction then = {});
    // Checked only after the step has started.
    void CompleteWhen(TutorialCondition condition, TutorialAction then = {});
    void EndWhen(TutorialCondition condition);  // Completes the step, even if it hasn't started.
    // Use this if the player may become unable to do what the running step asks for. When the condition has been true
    // for 3 seconds, the step completes, and `why` is written to the log.
    void GiveUpWhen(TutorialCondition condition, std::string why);

    bool IsPerform() const { return performs_; }  // True if the step has started.
    bool IsPaused() const { return paused_; }     // True while a window is open or a finger is on the board.
    double Seconds() const;                       // Seconds since the start of the step.

protected:
    // True while the step blocks the rest of the island.
    virtual bool IsBlockingIsland() const { return BlocksIsland && performs_; }

    // Override these functions, and call the function of the base class in them.
    virtual void OnAdded() {}    // Called when the step is created. Add further conditions here.
    virtual void OnPerform() {}  // Called once, when the step starts.
    virtual void OnFrame() {}    // Called every frame while the step runs and isn't paused.
    virtual void OnPause() {}    // Called when a pause begins. Hide arrows and the like.
    virtual void OnResume() {}   // Called when a pause ends. Show the arrows again.
    // Remove everything that the step has shown or locked. Also called if the step never started.
    virtual void OnComplete() {}

    void Finish();  // Completes the step at the next check.

    TutorialLogicComponent& Tutorial() const;
    BoardController& Board() const;

    // Saves the game, then stops saving until ReleaseSaving() or the end of the step. If the game is closed meanwhile,
    // the player continues from this save.
    void HoldSaving();
    void ReleaseSaving();

private:
    friend class TutorialLogicComponent;
    enum class Kind { Start, Complete, End };
    struct Condition {
        Kind kind;
        TutorialCondition holds;
        TutorialAction then;
    };
    struct DeadEnd {
        TutorialCondition holds;
        std::string why;
        double since = -1;
    };
    bool Check(Kind kind);
    bool IsOver();
    bool MayStart() { return started_ || (started_ = Check(Kind::Start)); }
    void Perform();
    void Complete();
    void Pause(bool on);
    void LookForDeadEnds();

    Handle<TutorialLogicComponent> runner_;
    std::vector<std::shared_ptr<Condition>> conditions_;
    std::vector<DeadEnd> dead_ends_;
    std::shared_ptr<void> saving_;
    double started_at_ = 0;
    bool started_ = false, performs_ = false, paused_ = false, finished_ = false, completed_ = false;
};

// The list of all steps, by number. Saves contain the numbers. If two steps have the same number, the program ends at
// startup.
struct TutorialScript {
    using Make = std::function<std::shared_ptr<BaseTutorialStep>()>;
    static void Add(int id, Make make);
    static std::shared_ptr<BaseTutorialStep> Build(int id);  // Null if there is no such step.
    static std::vector<int> Ids();                           // Ascending.
};
// Adds a step class to the list. `prepare` sets up each new step.
template <class Step>
struct InTutorial {
    InTutorial(int id, std::function<void(Step&)> prepare) {
        TutorialScript::Add(id, [id, prepare = std::move(prepare)] {
            auto step = New<Step>();
            step->Index = id;
            prepare(*step);
            return step;
        });
    }
};
