// Lessons of the first minute: the player wakes the princess by merging three portraits, and grows the first bed from
// seeds. Nothing is saved until the end, so players who leave earlier start again.
#include <algorithm>
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "engine/base/clock.h"
#include "engine/scene/tween.h"
#include "quests/quests_data_manager.h"
#include "tutorial/conditions.h"
#include "tutorial/main_screen.h"
#include "tutorial/step_kinds.h"
#include "tutorial/tutorial.h"
#include "ui/hint_line.h"

namespace {
using enum UiLockTutorialItem;
using namespace PieceType;
constexpr float kCloseZoom = 0.12F;
constexpr auto kQuest = "1_CreatePiece_PR_C4", kStarter = "1";

// The player merges three portraits, and the princess wakes up.
class FirstMatchTutorialStep : public FingerTutorialStep {
    void OnAdded() override {
        HoldSaving();
        StartWhen(MorePiecesThan(NPC_A1, 2), [this] { ShowPortraits(); });
        CompleteWhen(MorePiecesThan(NPC_A, 0), [this] { Wake(); });
        CompleteWhen(Never());  // Wake() ends the step.
        const auto cannot_wake = [] { return !MorePiecesThan(NPC_A1, 2)() && !MorePiecesThan(NPC_A, 0)(); };
        GiveUpWhen(cannot_wake, "there are fewer than three portraits");
        // Skips the lesson if the princess is awake already, or can't be woken.
        EndWhen([this, cannot_wake] {
            return !IsPerform() && IsOnMainIsland() && (MorePiecesThan(NPC_A, 0)() || cannot_wake());
        });
        // Hides the board now, before the step starts: otherwise, all of it would be visible for a moment.
        if (MorePiecesThan(NPC_A1, 2)()) HideAllButPortraits();
    }
    Cells Portraits() const { return Board().BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(NPC_A1); }
    void HideAllButPortraits() {
        const auto portraits = Portraits();
        MainScreen::Fade(0);
        Tutorial().FadeAll(0, portraits);
        Tutorial().SetMask(portraits);
    }

    void ShowPortraits() {
        const auto portraits = Portraits();
        auto corner = portraits.front();
        for (const auto& at : portraits) corner = {std::min(corner.X, at.X), std::min(corner.Y, at.Y), at.Z};
        const auto from = corner.GetImmediate(portraits, Cells{}, 1).front();
        const auto to = from.GetImmediate(portraits, Cells{from}, 1).front();
        Tutorial().MoveCameraHard({20, 14, 0}, kCloseZoom);
        HideAllButPortraits();
        MainScreen::SetLocked({Options, Inbox}, true, false);
        Tutorial().LockAllBut(portraits);
        Tutorial().ShowMessage({.Message = "tutorial.message.firstMatch.1",
                                .OnNext = {},
                                .IsShowRestore = true,
                                .OnShow = {},
                                .Asleep = true});
        StartFinger(from, to);
        Select(portraits);
    }

    // Lets the player look at the princess for a moment, before the dialogue of the first quest.
    void Wake() {
        constexpr double kLook = 1.6;
        Select({});
        StopFinger();
        Tutorial().HideMessage();
        Tutorial().LockAll();
        Tutorial().SetMask(Board().BoardLogic()->PositionsCache()->GetPiecePositionsByType(NPC_A));
        Tween(this).Wait(kLook).Call([this] {
            Tutorial().ClearMask();
            Tutorial().FadeAll(1);
            Finish();
        });
    }

    void OnComplete() override {
        FingerTutorialStep::OnComplete();
        // Unlocks the board only if the lesson Merge3 is completed. Otherwise, Merge3 comes next and needs the locks.
        if (StepDone(Lesson::Merge3)()) Tutorial().UnlockAll();
        MainScreen::Fade(1);
        const auto quests = GameData<QuestsDataManager>();
        if (quests && !quests->GetActiveQuestById(kQuest) && !quests->IsQuestCompleted(kQuest))
            Tutorial().StartQuest(kQuest, kStarter);
    }
};
const InTutorial<FirstMatchTutorialStep> first_match(Lesson::FirstMatch, [](auto& step) {
    step.Name = "firstmerge";
    step.StartWhen(IsOnMainIsland);
});

// The player merges seeds into sprouts, sprouts into young plants, and these into a bed. Each time all lit pieces
// merge, no matter which one the player drags onto which. The princess explains the first merge, and a line of text
// explains the others.
class Merge3TutorialStep : public FingerTutorialStep {
    const Cells first = On({{20, 13}, {21, 13}, {21, 14}}), sprouts = On({{22, 13}, {22, 14}}),
                right = On({{20, 13}, {21, 13}, {21, 14}, {22, 13}, {22, 14}}),
                second = On({{20, 11}, {19, 11}, {21, 11}}),
                left = On({{20, 11}, {19, 11}, {21, 11}, {18, 11}, {18, 13}});
    static constexpr double kPatience = 5;
    Cells shown_;
    bool stuck_ = false;
    std::optional<double> asked_;

    void OnAdded() override {
        HoldSaving();
        StartWhen(StepDone(Lesson::FirstMatch));
        // True if the player has the first quest, or if kPatience has passed without it.
        StartWhen([this] {
            asked_ = asked_.value_or(Clock::Now());
            return QuestAtLeast(kQuest, QuestState::New)() ||
                   (StepDone(Lesson::FirstMatch)() && Clock::Now() - *asked_ > kPatience);
        });
        CompleteWhen(PieceIn(PR_C2, first), [this] { JoinSprouts(); });
        CompleteWhen(PieceIn(PR_C3, right), [this] { ShowSecondSacks(); });
        CompleteWhen(PieceIn(PR_C2, second), [this] { JoinSproutsAgain(); });
        CompleteWhen(PieceIn(PR_C3, left), [this] { JoinPlants(); });
        CompleteWhen(Never());
        EndWhen(MorePiecesThan(PR_C4, 0));
        GiveUpWhen([this] { return stuck_; }, "the seeds of the first bed are gone");
    }
    // Lights `more` in addition to the cells that are lit already. Empty cells stay dark: nothing can be dropped there.
    void Light(const Cells& more = {}) {
        shown_.insert(shown_.end(), more.begin(), more.end());
        auto lit = shown_;
        std::erase_if(lit, [this](auto& at) { return !Board().BoardLogic()->GetPieceAt(at); });
        Tutorial().SetMask(lit);
    }
    // Shows the hand dragging one piece of this type in `cells` onto another. The player can touch only these pieces.
    void Lead(int piece, Cells cells) {
        std::erase_if(cells, [&](auto& at) { return !PieceIn(piece, {at})(); });
        stuck_ = cells.size() < 3;
        if (stuck_) return;
        Tutorial().LockAllBut(cells);
        AcceptAnyDrag(cells);
        StartFinger(cells[0], cells[1]);
        Select(cells);
    }

    void OnPerform() override {
        constexpr double kMerge = 0.8;  // In seconds: the duration of the merge. The step ends after it.
        Board().Events().On<PieceAdded>().Connect(this, [this](const PieceAdded& added) {
            if (added.PieceType == PR_C4) Tween(this).Wait(kMerge).Call([this] { Finish(); });
        });
        Tutorial().MoveCameraHard({19, 14, 0});
        Light(first);
        Tutorial().ShowMessage(
            {.Message = "tutorial.message.merge3.1", .OnNext = {}, .IsShowRestore = true, .OnShow = {}});
        Lead(PR_C1, first);
    }
    void JoinSprouts() {
        Tutorial().MoveCameraHard({20, 15, 0});
        Light(sprouts);
        Tutorial().Fade(1, sprouts);
        Lead(PR_C2, right);
        Tutorial().HideMessage();
        HintLine::ShowTutorialHint("tutorial.hint.merge3.2");
    }
    void ShowSecondSacks() {
        const auto more = On({{18, 11}, {18, 12}, {18, 13}, {18, 14}, {19, 11}, {20, 11}, {21, 11}});
        Tutorial().MoveCameraHard({19, 13, 0});
        Light(more);
        Tutorial().Fade(1, more);
        Lead(PR_C1, second);
        HintLine::ShowTutorialHint("tutorial.hint.merge3.1");
    }
    void JoinSproutsAgain() {
        Light();
        Lead(PR_C2, left);
        HintLine::ShowTutorialHint("tutorial.hint.merge3.2");
    }
    void JoinPlants() {
        Cells plants = right;
        plants.push_back({18, 12, BoardLayer::Piece});
        plants.insert(plants.end(), left.begin(), left.end());
        Light();
        Lead(PR_C3, plants);
        HintLine::ShowTutorialHint("tutorial.hint.merge3.3");
    }

    void OnComplete() override {
        FingerTutorialStep::OnComplete();
        Tutorial().UnlockAll();
        Tutorial().ClearMask();
        Tutorial().FadeAll(1);
        HintLine::HideTutorialHint();
        Tutorial().HideMessage();
        MainScreen::SetLocked({Options, Inbox}, false);
    }
};
const InTutorial<Merge3TutorialStep> merge3(Lesson::Merge3, [](auto& step) {
    step.Name = "merge3";
    step.IsIgnoreUi = true;
    step.StartWhen(IsOnMainIsland);
});
}  // namespace
