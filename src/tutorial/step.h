// A lesson step: it waits until it may start, shows the player something, and is over when she has done it. All of one
// is a name in core/lessons.h and a few lines in steps/:
//
//     #include "tutorial/conditions.h"   // when it starts and ends
//     #include "tutorial/main_screen.h"
//     #include "tutorial/step_kinds.h"   // kinds to start from
//
//     class BookTutorialStep : public UIArrowTutorialStep {
//         Handle<SceneObject> Anchor() const override { return MainScreen::Find(UiLockTutorialItem::Codex); }
//     };
//     const InTutorial<BookTutorialStep> book(Lesson::Book, [](BookTutorialStep& step) {
//         step.Name = "book";
//         step.StartWhen(QuestIs("10_OpenChest", QuestState::New));
//         step.CompleteWhen(Never());
//         step.EndWhen(StepStarted(Lesson::Market));
//     });
//
// A step is made anew whenever the board is, unless it is completed. Whatever it connects, tweens, locks or holds back
// from saving ends with it. It must always have a way on: the game may be killed in its middle, and the player may have
// done something else first. What can't come true any more goes into GiveUpWhen.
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
    int Index = 0;                        // in the script
    std::string Name;                     // in reports; empty: it isn't reported
    bool IsIgnoreUi = false;              // may start and end behind windows, when the game asks for it (UpdateHard)
    bool TakesIsland = false;             // night falls, or nothing else answers: one such lesson at a time
    bool IsAnyStartCondition = false;     // one of them is enough
    bool IsAnyCompleteCondition = false;  // the same

    // Each of them must have held once, at whatever time; then its action runs, and it is never asked again. The one
    // added last is asked first. Without any it starts at once, and is complete as soon as it has started.
    void StartWhen(TutorialCondition condition, TutorialAction then = {});
    void CompleteWhen(TutorialCondition condition, TutorialAction then = {});  // asked once it has started
    void EndWhen(TutorialCondition condition);                                 // completes it, started or not
    // It performs, and the player can't do any more what it asks for. When that holds for some seconds, the log says
    // why, and the step ends.
    void GiveUpWhen(TutorialCondition condition, std::string why);

    bool IsPerform() const { return performs_; }  // it has started
    bool IsPaused() const { return paused_; }     // a window is open, or a finger on the board
    double Seconds() const;                       // since it started

protected:
    virtual bool HoldsIsland() const { return TakesIsland && performs_; }  // now

    // What a step does; each calls that of its base.
    virtual void OnAdded() {}     // to the board: adds conditions of its own, after those of the script
    virtual void OnPerform() {}   // it starts; once
    virtual void OnFrame() {}     // each frame while it performs and isn't paused
    virtual void OnPause() {}     // hides what it points with
    virtual void OnResume() {}    // and shows it again
    virtual void OnComplete() {}  // it is over: takes away all that it showed

    void Finish();  // by its own decision: complete as soon as the runner looks

    TutorialLogicComponent& Tutorial() const;
    BoardController& Board() const;

    // Nothing is saved from here on, until it is over or says so: the game goes on from before it when it is killed.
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

// The script: all steps by their number, which is saved. Two of one number end the program at its start.
struct TutorialScript {
    using Make = std::function<std::shared_ptr<BaseTutorialStep>()>;
    static void Add(int id, Make make);
    static std::shared_ptr<BaseTutorialStep> Build(int id);  // none for a number that has no step
    static std::vector<int> Ids();                           // ascending
};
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
