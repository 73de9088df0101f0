// The Book of Things and the tasks of the day: an arrow leads to their buttons.
#include "board/board_definition.h"
#include "quests/quests_data_manager.h"
#include "tutorial/conditions.h"
#include "tutorial/main_screen.h"
#include "tutorial/step_kinds.h"
#include "tutorial/tutorial.h"
#include "ui/hint_line.h"
#include "ui/ui_manager.h"

namespace {
using enum UiLockTutorialItem;

class CodexTutorialStep : public UIArrowTutorialStep {
    Handle<SceneObject> Anchor() const override { return MainScreen::Find(Codex); }
    void OnPerform() override {
        UIService::Current()->OnShowWindowEvent.Connect(this, [this](const std::string& window) {
            if (window == "CodexWindow") Finish();
        });
    }
};
const InTutorial<CodexTutorialStep> codex(Lesson::Book, [](auto& step) {
    step.Name = "codex";
    step.StartWhen(QuestIs("10_OpenChest", QuestState::New));
    step.CompleteWhen(Never());
    step.EndWhen(StepStarted(Lesson::Market));
});

// Night falls until she has looked at the list, once. Once a task is done the arrow comes back, until its reward is
// taken.
class DailyTutorialStep : public UIArrowTutorialStep {
    enum { Start, Seen, Done } stage_ = Start;
    bool known_ = false, dark_ = false;
    bool HoldsIsland() const override { return dark_; }

    Handle<SceneObject> Anchor() const override { return stage_ == Seen ? nullptr : MainScreen::Find(Daily); }
    void OnAdded() override {
        known_ = StepStarted(Lesson::DailyTasks)();
        GiveUpWhen([this] { return stage_ == Start && !MainScreen::Find(Daily); }, "there are no daily tasks");
    }
    void OnPerform() override {
        const auto quests = GameData<QuestsDataManager>();
        if (quests && !quests->DailyQuest()) quests->StartNewDailyQuest();
        if (!quests || !quests->DailyQuest()) return Finish();
        UIService::Current()->OnShowWindowEvent.Connect(this, [this](const std::string& window) {
            if (window != "DailyQuestWindow") return;
            stage_ = Seen;
            LetGo();
        });
        if (known_) return;
        dark_ = true;
        HintLine::ShowTutorialHint("tutorial.hint.daily");
        MainScreen::SetLocked({Options, Inbox}, true);
        Tutorial().SetMask({BoardPosition::Default});
        Tutorial().LockCamera();
        Tutorial().LockAll();
    }
    void OnFrame() override {
        const auto today = GameData<QuestsDataManager>()->DailyQuest();  // tomorrow another one
        if (today && today->GetClaimedTasksCount() > 0) return Finish();
        if (today && stage_ == Seen && today->GetCompletedTasksCount() > 0) stage_ = Done;
        UIArrowTutorialStep::OnFrame();
    }
    void LetGo() {
        if (!std::exchange(dark_, false)) return;
        HintLine::HideTutorialHint();
        Tutorial().ClearMask();
        Tutorial().UnlockCamera();
        Tutorial().UnlockAll();
        MainScreen::SetLocked({Options, Inbox}, false);
    }
    void OnComplete() override {
        UIArrowTutorialStep::OnComplete();
        LetGo();
    }
};
const InTutorial<DailyTutorialStep> daily(Lesson::DailyTasks, [](auto& step) {
    step.Name = "daily";
    step.TakesIsland = true;
    step.StartWhen(QuestIs("92_CreatePiece_NPC_C4", QuestState::New));
    step.CompleteWhen(Never());
    step.EndWhen(StepStarted(Lesson::Helper));
});
}  // namespace
