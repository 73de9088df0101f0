// The first minute: three portraits wake the princess, and seeds grow into the first bed. Nothing is saved before its
// end, so who leaves in the middle begins anew.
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
constexpr float kNear = 0.12F;
constexpr auto kQuest = "1_CreatePiece_PR_C4", kStarter = "1";

// Three portraits.
class FirstMatchTutorialStep : public FingerTutorialStep {
    void OnAdded() override {
        HoldSaving();
        StartWhen(MorePiecesThan(NPC_A1, 2), [this] { ShowPortraits(); });
        CompleteWhen(MorePiecesThan(NPC_A, 0), [this] { Wake(); });
        CompleteWhen(Never());  // it ends when she is awake and was looked at
        const auto nobody_sleeps = [] { return !MorePiecesThan(NPC_A1, 2)() && !MorePiecesThan(NPC_A, 0)(); };
        GiveUpWhen(nobody_sleeps, "no three portraits");
        EndWhen([this, nobody_sleeps] {  // she is awake, or never will be
            return !IsPerform() && IsHome() && (MorePiecesThan(NPC_A, 0)() || nobody_sleeps());
        });
        if (MorePiecesThan(NPC_A1, 2)()) FallAsleep();  // at once: all else would only flash up before the lesson
    }
    Cells Portraits() const { return Board().BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(NPC_A1); }
    void FallAsleep() {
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
        Tutorial().MoveCameraHard({20, 14, 0}, kNear);
        FallAsleep();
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

    // She says who she is with her first quest; until then the player has a moment to look at her.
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
        if (StepDone(Lesson::Merge3)()) Tutorial().UnlockAll();  // else the next one goes on from here
        MainScreen::Fade(1);
        const auto quests = GameData<QuestsDataManager>();
        if (quests && !quests->GetActiveQuestById(kQuest) && !quests->IsQuestCompleted(kQuest))
            Tutorial().StartQuest(kQuest, kStarter);
    }
};
const InTutorial<FirstMatchTutorialStep> first_match(Lesson::FirstMatch, [](auto& step) {
    step.Name = "firstmerge";
    step.StartWhen(IsHome);
});

// Sacks of seeds become sprouts, sprouts young plants, and these a bed. Each time all that is lit merges, whichever she
// drags onto whichever. The princess says it once; from then on a line does.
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
        StartWhen([this] {  // she has said what it is for, or won't
            asked_ = asked_.value_or(Clock::Now());
            return QuestIs(kQuest, QuestState::New)() ||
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
    // Free ground stays dark: nothing can be put there.
    void Light(const Cells& more = {}) {
        shown_.insert(shown_.end(), more.begin(), more.end());
        auto lit = shown_;
        std::erase_if(lit, [this](auto& at) { return !Board().BoardLogic()->GetPieceAt(at); });
        Tutorial().SetMask(lit);
    }
    // The hand goes from the first of these cells that holds such a piece to the second.
    void Lead(int piece, Cells cells) {
        std::erase_if(cells, [&](auto& at) { return !PieceIn(piece, {at})(); });
        stuck_ = cells.size() < 3;
        if (stuck_) return;
        Tutorial().LockAllBut(cells);
        TakeAnyDrag(cells);
        StartFinger(cells[0], cells[1]);
        Select(cells);
    }

    void OnPerform() override {
        constexpr double kMerge = 0.8;  // seconds; then she is praised for it, and needs no more hints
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
    step.StartWhen(IsHome);
});
}  // namespace
