// Three lessons that each show one drag while all else is dark: merging five, the wishing orb, the red-cap.
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "engine/scene/tween.h"
#include "engine/ui/touch.h"
#include "fields/fogs_data_manager.h"
#include "pieces/matchable_piece.h"
#include "profile/matches_counter.h"
#include "progress/characters.h"
#include "quests/quests_data_manager.h"
#include "render/queued_camera.h"
#include "tutorial/conditions.h"
#include "tutorial/main_screen.h"
#include "tutorial/step_kinds.h"
#include "tutorial/tutorial.h"
#include "ui/hint_line.h"
#include "ui/safe_queue.h"
#include "views/hint_arrow.h"
#include "views/view_definition.h"
#include "world/buildings/helper.h"

namespace {
using namespace PieceType;

class GuidedDragStep : public FingerTutorialStep {
public:
    bool IsIgnored() const {
        // In seconds. If the player ignores the lesson for longer, it ends.
        constexpr double kPatience = 120;
        return dark_since_ && Clock::Now() - *dark_since_ > kPatience;
    }

protected:
    // True if the lesson can begin: the player has had time to look at the new ground and to read the thanks for a
    // quest, touches nothing, and no piece is moving.
    bool IsIslandQuiet() const {
        constexpr double kLook = 4, kTalk = 10;
        const auto quests = GameData<QuestsDataManager>();
        const bool thanks = quests && std::ranges::any_of(quests->ActiveQuests(), [](auto& quest) {
                                return quest->State == QuestState::Completed;
                            });
        return Seconds() > (thanks ? kTalk : kLook) && Touch::Fingers().empty() && Tutorial().IsCalm();
    }
    void Darken(const Cells& but, BoardPosition camera) {
        if (!dark_since_) dark_since_ = Clock::Now();
        Tutorial().MoveCameraHard(camera.TopLeft());
        Tutorial().LockCamera();
        Tutorial().SetMask(but);
        Tutorial().FadeAll(0.5F, but);
        MainScreen::Fade(0);
    }
    void Brighten() {
        dark_since_.reset();
        Tutorial().UnlockCamera();
        Tutorial().UnlockAll();
        Tutorial().ClearMask();
        Tutorial().FadeAll(1);
        MainScreen::Fade(1);
    }
    void Say(const std::string& key) {
        Tutorial().HideMessage();
        Tutorial().ShowMessage({.Message = key, .OnNext = {}, .OnShow = {}});
    }
    void OnComplete() override {
        FingerTutorialStep::OnComplete();
        Brighten();
        HintLine::HideTutorialHint();
        Tutorial().HideMessage();
    }

private:
    std::optional<double> dark_since_;
};

// True if the player already merges five at once, without having been taught.
bool MergesFives() {
    constexpr float kOften = 0.1F;
    const auto merges = MatchesCounterService::Current();
    return merges && merges->Effectiveness >= kOften;
}

// The player merges five gingerbread crumbs, which were hidden by the fourth fog.
class Merge5TutorialStep : public GuidedDragStep {
    const Cells plus = On({{29, 7}, {28, 8}, {29, 8}, {30, 8}, {29, 9}});
    bool merged_ = false;

    void OnAdded() override {
        CompleteWhen([this] { return IsIslandQuiet(); }, [this] { Begin(); });
        CompleteWhen(PieceIn(A2, plus), [this] { Praise(); });
        CompleteWhen(Never());  // The step ends when the player closes the hint of Praise().
        GiveUpWhen([this] { return IsPerform() && !merged_ && !PieceIn(A1, plus, true)(); },
                   "there are fewer than five crumbs");
    }
    void OnPerform() override {
        HoldSaving();
        Tutorial().LockOnly(plus);
    }
    void Begin() {
        if (merged_ || !PieceIn(A1, plus, true)()) return;
        Darken(plus, plus[2]);
        Tutorial().LockAllBut(plus);
        StartFinger(plus[0], plus[2]);
        Select(plus);
        Say("tutorial.message.merge5.1");
    }
    void Praise() {
        merged_ = true;
        Cells two = plus;
        std::erase_if(two, [](auto& cell) { return !PieceIn(A2, {cell})(); });
        Tutorial().SetMask(two);
        Tutorial().LockAll();
        StopFinger();
        Select({});
        Tutorial().HideMessage();
        constexpr double kLook = 1.6;  // In seconds, to look at the two new pieces.
        Tween(this).Wait(kLook).Call([this] {
            Tutorial().ShowHint({.Message = "tutorial.message.merge5.2",
                                 .Hint = "TutorialMach5",
                                 .OnNext = {this, [this] { Finish(); }},
                                 .OnShow = {this, [this] { Brighten(); }}});
        });
    }
    void OnComplete() override {
        GuidedDragStep::OnComplete();
        if (const auto quests = GameData<QuestsDataManager>()) quests->StartNewQuestsIfAny();
    }
};
const InTutorial<Merge5TutorialStep> merge5(Lesson::Merge5, [](auto& step) {
    step.Name = "merge5";
    step.GiveUpWhen([&step] { return step.IsIgnored(); }, "the player didn't follow the pointing hand");
    step.IsIgnoreUi = true;
    step.BlocksIsland = true;
    step.StartWhen(IsOnMainIsland);
    step.StartWhen(FogOpen("Fog 4_1"));
    step.EndWhen([&step, fog = FogOpen("Fog 4_1")] { return !step.IsPerform() && fog() && MergesFives(); });
});

// The player merges three splinters into a wishing orb, then uses the orb as the missing third piece of a merge.
class CrystalTutorialStep : public GuidedDragStep {
    const Cells splinters = On({{18, 9}, {19, 9}, {20, 8}}),
                around = On({{18, 9}, {19, 9}, {20, 8}, {19, 10}, {20, 10}});
    bool has_orb_ = false;

    void OnAdded() override {
        CompleteWhen([this, whole = PieceIn(Boost_CR3, splinters, true)] { return IsIslandQuiet() && whole(); },
                     [this] { JoinSplinters(); });
        CompleteWhen(PieceIn(Boost_CR, around), [this] {
            has_orb_ = true;
            UseOrb();
        });
        CompleteWhen(Never());
        EndWhen([this] { return IsPerform() && PieceIn(A5Fake, around)(); });
        GiveUpWhen(
            [this] {
                const bool orb = PieceIn(Boost_CR, around)() && Huts().size() >= 2;
                return IsPerform() && !orb && (has_orb_ || !PieceIn(Boost_CR3, splinters, true)());
            },
            "no splinters of a wishing orb, or nothing to use it on");
    }
    void OnPerform() override {
        HoldSaving();
        Tutorial().LockOnly(around);
    }
    // The cells with huts now. They change: a hut that is dragged onto the orb swaps places with the orb.
    Cells Huts() const {
        Cells huts = around;
        std::erase_if(huts, [](auto& cell) { return !PieceIn(A4, {cell})(); });
        return huts;
    }
    void JoinSplinters() {
        Darken(splinters, splinters[1]);
        Tutorial().LockAllBut(splinters);
        AcceptAnyDrag(splinters);
        StartFinger(splinters[2], splinters[1]);
        Select(splinters);
        Say("tutorial.message.crystal.1");
    }
    void UseOrb() {
        const auto lit = On({{18, 9}, {18, 10}, {19, 9}, {19, 10}, {20, 8}, {20, 9}, {20, 10}});
        Darken(lit, splinters[1]);
        Tutorial().Fade(1, lit);
        AcceptAnyDrag(around);
        if (FindPositionAndStartFinger(Boost_CR, around, Huts())) Select(around);
        Say("tutorial.message.crystal.2");
    }
    void OnResume() override {
        GuidedDragStep::OnResume();
        if (has_orb_) FindPositionAndStartFinger(Boost_CR, around, Huts());
    }
};
const InTutorial<CrystalTutorialStep> crystal(Lesson::Orb, [](auto& step) {
    step.Name = "boostcr";
    step.GiveUpWhen([&step] { return step.IsIgnored(); }, "the player didn't follow the pointing hand");
    step.IsIgnoreUi = true;
    step.BlocksIsland = true;
    step.StartWhen(IsOnMainIsland);
    step.StartWhen(FogOpen("Fog 5_1"));
});

// The player drops a red-cap on a building site. Nothing is dark or locked until both are on the board.
class RedWorkerTutorialStep : public GuidedDragStep {
    enum class Stage { Looking, Dragging, Explaining, Tapping } stage_ = Stage::Looking;
    BoardPosition near_{20, 12, BoardLayer::Piece};
    Handle<Piece> site_, helper_;
    bool site_found_ = false;
    double possible_at_ = 0;
    // In seconds. No drag is possible while the red-cap jumps into the building and out again: wait before starting
    // over.
    static constexpr double kJump = 4;

    bool IsBlockingIsland() const override { return stage_ != Stage::Looking; }
    void OnPerform() override {
        const auto fogs = GameData<FogsDataManager>();
        if (const auto last = fogs ? fogs->LastOpenFog() : nullptr) near_ = last->GetCenter().SetZ(BoardLayer::Piece);
        const std::string helped(Currency::WorkerExtra);
        CompleteWhen(CurrencyReaches({helped}, CurrencyHelper::Balance(helped) + 1), [this] { Explain(); });
        CompleteWhen(Never());
    }

    Handle<Piece> Helper(BoardPosition to) const {
        const auto cells = Board().BoardLogic()->PositionsCache()->GetUnlockedNearestByType(Boost_WR, to, 1);
        return cells.empty() ? nullptr : Board().BoardLogic()->GetPieceAt(cells.front());
    }
    Handle<Piece> Site() const {
        using enum PieceTypeFilter;
        for (const auto& cell : Board().BoardLogic()->PositionsCache()->GetUnlockedNearestByFilter(
                 Workplace | Fake, Multicellular, near_, 20))
            if (const auto site = Board().BoardLogic()->GetPieceAt(cell); site && HelperComponent::CanWorkOn(*site))
                return site;
        return nullptr;
    }
    void HoldSite(bool held) {  // Locks the site against drags and taps, or unlocks it.
        if (!site_) return;
        for (auto& part : site_->GetComponentsBy<ILockerComponent>())
            held ? part->Locker()->Lock(*this, false) : part->Locker()->Unlock(*this);
    }
    static bool Stands(const Handle<Piece>& piece) { return piece && piece->IsValidPieceAt(piece->CachedPosition()); }

    void OnFrame() override {
        switch (stage_) {
            case Stage::Looking:
                Look();
                break;
            case Stage::Dragging:
                if (Stands(site_) && Stands(helper_) && HelperComponent::CanWorkOn(*site_)) possible_at_ = Clock::Now();
                if (Clock::Now() - possible_at_ < kJump) break;
                HoldSite(false);
                StopFinger();
                Select({});
                Brighten();
                HintLine::HideTutorialHint();
                ReleaseSaving();
                stage_ = Stage::Looking;
                break;
            case Stage::Explaining:
                break;
            case Stage::Tapping:
                if (!Stands(helper_)) return Finish();
                if (const auto views = helper_->GetComponent<ViewDefinitionComponent>())
                    if (const auto asked = views->GetView<UIBoardView>(ViewType::WorkerBubble);
                        asked && asked->IsShow())
                        Finish();
        }
    }

    void Look() {
        site_ = IsIslandQuiet() && !Tutorial().IsIslandBlocked(this) ? Site() : nullptr;
        if (!site_) return;
        const auto to = site_->CachedPosition();
        helper_ = Helper(to);
        if (!std::exchange(site_found_, true) && helper_)
            QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, helper_->CachedPosition(),
                                     {.isAllLock = true});
        if (!helper_) return;
        stage_ = Stage::Dragging;
        possible_at_ = Clock::Now();
        HoldSite(true);
        HoldSaving();
        const Cells both{helper_->CachedPosition(), to};
        Darken(both, both[0]);
        Tutorial().LockAllBut(both);
        if (const auto views = site_->GetComponent<ViewDefinitionComponent>())
            views->SetFade(0, 0.5F);  // Hides the bubble that sends a builder.
        StartFinger(both[0], both[1]);
        Select(both);
        HintLine::ShowTutorialHint("tutorial.hint.redWorker.1");
    }
    void Explain() {
        constexpr double kFlight = 2;
        // If the player has already used a red-cap without help, this lesson isn't needed.
        if (stage_ != Stage::Dragging) return Finish();
        stage_ = Stage::Explaining;
        StopFinger();
        Select({});
        Tutorial().LockAll();
        HintLine::HideTutorialHint();
        Tween(this).Wait(kFlight).Call([this] {
            Tutorial().ShowHint({.Message = "tutorial.message.redWorker.1",
                                 .Hint = "TutorialRedWorker",
                                 .OnNext = {this, &RedWorkerTutorialStep::ShowTimeLeft},
                                 .OnShow = {}});
        });
    }
    void ShowTimeLeft() {
        helper_ = Helper(near_);
        if (!helper_) return Finish();  // If the red-cap had no time left, it is gone.
        stage_ = Stage::Tapping;
        const auto at = helper_->CachedPosition();
        Tutorial().SetMask({at});
        Tutorial().Fade(1, {at});
        Tutorial().LockAllBut({at});
        if (const auto drag = helper_->GetComponent<DraggablePieceComponent>()) drag->Locker()->Lock(*this, false);
        HintArrowView::Over(*helper_, {.focus = true, .loop = true});
        HintLine::ShowTutorialHint("tutorial.hint.redWorker.2");
    }
    void OnComplete() override {
        GuidedDragStep::OnComplete();
        HoldSite(false);
        if (helper_) {
            HintArrowView::RemoveFrom(*helper_);
            if (const auto drag = helper_->GetComponent<DraggablePieceComponent>()) drag->Locker()->Unlock(*this);
        }
        if (const auto people = GameData<CharactersDataManager>()) people->UnlockNewCharacter(Boost_WR);
    }
};
const InTutorial<RedWorkerTutorialStep> red_worker(Lesson::Helper, [](auto& step) {
    step.Name = "instantworker";
    step.GiveUpWhen([&step] { return step.IsIgnored(); }, "the player didn't follow the pointing hand");
    step.StartWhen(IsOnMainIsland);
    step.StartWhen(FogOpen("Fog 7_1"));
});
}  // namespace
