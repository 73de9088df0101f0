// Lessons that only show an arrow and lock nothing: about a mine, a plinth, a building that can be finished early, and
// a building site.
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "engine/scene/tween.h"
#include "render/queued_camera.h"
#include "tutorial/conditions.h"
#include "tutorial/step_kinds.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "views/hint_arrow.h"
#include "views/view_definition.h"
#include "world/buildings/building.h"
#include "world/skip_timer.h"

namespace {
using namespace PieceType;

void LookAt(BoardPosition cell, bool unlessLocked) {
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, cell, {.isAllLock = unlessLocked});
}
Handle<UIBoardView> ShownAbove(const Piece& piece, ViewType kind) {
    const auto views = piece.GetComponent<ViewDefinitionComponent>();
    const auto view = views ? views->GetView<UIBoardView>(kind) : nullptr;
    return view && view->IsShow() ? view : nullptr;
}

// Points at building sites. If the bubble of a site is open, points only at this site.
class SiteTutorialStep : public BoardArrowTutorialStep {
protected:
    void PointAtSites(const std::vector<int>& sites, ViewType question) {
        Handle<Piece> asked;
        for (const auto& cell : GetPositions(sites))
            if (const auto site = Board().BoardLogic()->GetPieceAt(cell); !asked && ShownAbove(*site, question))
                asked = site;
        if (asked != asked_) RemoveArrow();
        PointAt(asked ? std::vector<int>() : sites);
        asked_ = asked;
        if (asked && !HintArrowView::Of(*asked)) HintArrowView::Over(*asked, {.loop = true});
    }
    void OnPause() override {
        BoardArrowTutorialStep::OnPause();
        RemoveArrow();
    }
    void OnComplete() override {
        BoardArrowTutorialStep::OnComplete();
        RemoveArrow();
    }

private:
    void RemoveArrow() {
        if (const auto site = std::exchange(asked_, nullptr)) HintArrowView::RemoveFrom(*site);
    }
    Handle<Piece> asked_;
};

// Points at the closed mine until a builder opens it, then at the open mine until the player opens its bubble.
class MineTutorialStep : public SiteTutorialStep {
    bool shown_before_ = false;

    void OnAdded() override { shown_before_ = StepStarted(Lesson::Mine)(); }
    void OnPerform() override {
        const auto closed_mines = GetPositions({MN_A, MN_B});
        // Points the camera above the cell, because the mine is tall.
        if (!shown_before_ && !closed_mines.empty()) LookAt(closed_mines.front().TopLeft().TopLeft(), false);
    }
    void OnFrame() override {
        for (const auto& cell : GetPositions({MN_A1}))
            if (ShownAbove(*Board().BoardLogic()->GetPieceAt(cell), ViewType::ObstacleBubble)) return Finish();
        std::vector<int> sites;
        for (const int type : {MN_A, MN_B, MN_A1, MN_B1})
            if (std::ranges::none_of(GetPositions({type}), [&](BoardPosition cell) {
                    const auto site = Board().BoardLogic()->GetPieceAt(cell)->GetComponent<PieceStateComponent>();
                    return site && site->State() == BuildingState::InProgress;
                }))
                sites.push_back(type);
        PointAtSites(sites, ViewType::Bubble);
        BoardArrowTutorialStep::OnFrame();
    }
};
const InTutorial<MineTutorialStep> mine(Lesson::Mine, [](auto& step) {
    step.Name = "mine";
    step.StartWhen(IsOnMainIsland);
    step.StartWhen(FogOpen("Fog 6_1"));
    step.CompleteWhen(Never());
    // If the player already has a mine of a higher level, this lesson isn't needed.
    step.EndWhen([] { return MorePiecesThan(MN_A2, 0)() || MorePiecesThan(MN_A3, 0)(); });
});

class PedestalTutorialStep : public BoardArrowTutorialStep {
    void OnPerform() override {
        if (const auto ui = UIService::Current())
            ui->OnShowWindowEvent.Connect(this, [this](const std::string& window) {
                if (window == "HelpMonumentWindow") Finish();
            });
        const auto plinths = Board().BoardLogic()->PositionsCache()->GetPiecePositionsByType(AMFake);
        if (!plinths.empty()) LookAt(plinths.front().Up(), true);
        PointAt({AMFake});
    }
};
const InTutorial<PedestalTutorialStep> pedestal(Lesson::Plinth, [](auto& step) {
    step.Name = "wonderspedestals";
    step.IsIgnoreUi = true;
    step.StartWhen(IsOnMainIsland);
    step.StartWhen(FogOpen("Fog 402"));
    step.StartWhen(QuestAtLeast("9_CreatePiece_PR_C5", QuestState::New));
    step.CompleteWhen(Never());
    step.EndWhen(MorePiecesThan(AM, 0));  // The wonder is built.
});

// Shows that a building can be finished early: points at a cottage that takes more than half a minute to build.
class SpeedUpTutorialStep : public BaseTutorialStep {
public:
    Handle<Piece> Site() const {
        constexpr int kLong = 31;  // In seconds.
        for (const auto& cell : Board().BoardLogic()->PositionsCache()->GetPiecePositionsByType(A5Fake)) {
            const auto piece = Board().BoardLogic()->GetPieceAt(cell);
            const auto site = piece ? piece->GetComponent<PieceStateComponent>() : nullptr;
            if (site && site->State() == BuildingState::InProgress && site->Timer()->Delay >= kLong) return piece;
        }
        return nullptr;
    }

private:
    Handle<Piece> pointed_;
    DateTime ends_;

    void OnAdded() override {
        StartWhen([this] { return static_cast<bool>(Site()); });
    }
    void OnPerform() override {
        if (const auto site = Site()) LookAt(site->CachedPosition().Up(), true);
        UIService::Current()->OnShowWindowEvent.Connect(this, [this](const std::string& window) {
            if (window == SkipTimerOffer::kWindow) Finish();
        });
        Board().Events().On<BuildingFinished>().Connect(this, [this](const BuildingFinished& built) {
            const bool hurried = DateTimeExtension::GetCurrentTime() + TimeSpan::Of(1) < ends_;
            if (hurried && built.PieceType == A5) Finish();
        });
    }
    void OnFrame() override {
        const auto site = Site();
        if (site == pointed_) return;
        OnPause();
        pointed_ = site;
        if (!site) return;
        HintArrowView::Over(*site, {.loop = true});
        ends_ = site->GetComponent<PieceStateComponent>()->Timer()->CompleteTime;
    }
    void OnPause() override {
        if (const auto piece = std::exchange(pointed_, nullptr)) HintArrowView::RemoveFrom(*piece);
    }
    void OnComplete() override { OnPause(); }
};
const InTutorial<SpeedUpTutorialStep> speed_up(Lesson::SpeedUp, [](auto& step) {
    step.Name = "speedup";
    step.StartWhen(IsOnMainIsland);
    step.CompleteWhen(Never());
    step.EndWhen(LevelAtLeast(8));
});

// Points at the sites of the first building that needs a builder.
class BuildFakeTutorialStep : public SiteTutorialStep {
    void OnFrame() override {
        PointAtSites({A4Fake}, ViewType::BuildingBubble);
        BoardArrowTutorialStep::OnFrame();
    }
};
const InTutorial<BuildFakeTutorialStep> build(Lesson::BuildingSite, [](auto& step) {
    step.Name = "buildfake";
    step.StartWhen(IsOnMainIsland);
    step.StartWhen(MorePiecesThan(A4Fake, 0));
    step.CompleteWhen(BuiltOrKnown(A4Fake, A4));
});
}  // namespace
