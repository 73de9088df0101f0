// Lessons about the Book of Things and the daily tasks: arrows point at their buttons.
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
    step.StartWhen(QuestAtLeast("10_OpenChest", QuestState::New));
    step.CompleteWhen(Never());
    step.EndWhen(StepStarted(Lesson::Market));
});

// The first time, the screen is dark until the player opens the list of daily tasks. When a task is done, the arrow
// comes back until a reward is claimed.
class DailyTutorialStep : public UIArrowTutorialStep {
    enum { Start, Seen, Done } stage_ = Start;
    bool shown_before_ = false, dark_ = false;
    bool IsBlockingIsland() const override { return dark_; }

    Handle<SceneObject> Anchor() const override { return stage_ == Seen ? nullptr : MainScreen::Find(Daily); }
    void OnAdded() override {
        shown_before_ = StepStarted(Lesson::DailyTasks)();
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
        if (shown_before_) return;
        dark_ = true;
        HintLine::ShowTutorialHint("tutorial.hint.daily");
        MainScreen::SetLocked({Options, Inbox}, true);
        Tutorial().SetMask({BoardPosition::Default});
        Tutorial().LockCamera();
        Tutorial().LockAll();
    }
    void OnFrame() override {
        // Don't keep this quest in a member: there is a new one every day.
        const auto today = GameData<QuestsDataManager>()->DailyQuest();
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
    step.BlocksIsland = true;
    step.StartWhen(QuestAtLeast("92_CreatePiece_NPC_C4", QuestState::New));
    step.CompleteWhen(Never());
    step.EndWhen(StepStarted(Lesson::Helper));
});
}  // namespace
