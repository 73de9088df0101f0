// Lessons that only point, and leave the player free: at a mine, a plinth, a building that can be hurried, a site.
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

void LookAt(BoardPosition cell, bool unlessHeld) {
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, cell, {.isAllLock = unlessHeld});
}
Handle<UIBoardView> ShownAbove(const Piece& piece, ViewType kind) {
    const auto views = piece.GetComponent<ViewDefinitionComponent>();
    const auto view = views ? views->GetView<UIBoardView>(kind) : nullptr;
    return view && view->IsShow() ? view : nullptr;
}

// Arrows over sites, or over the one whose question is open.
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

// The rubble first, until a builder props it up; then the mine, until she has asked how it is worked.
class MineTutorialStep : public SiteTutorialStep {
    bool known_ = false;  // from before the last start

    void OnAdded() override { known_ = StepStarted(Lesson::Mine)(); }
    void OnPerform() override {
        const auto rubble = GetPositions({MN_A, MN_B});
        if (!known_ && !rubble.empty()) LookAt(rubble.front().TopLeft().TopLeft(), false);  // it is high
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
    step.StartWhen(IsHome);
    step.StartWhen(FogOpen("Fog 6_1"));
    step.CompleteWhen(Never());
    step.EndWhen([] { return MorePiecesThan(MN_A2, 0)() || MorePiecesThan(MN_A3, 0)(); });  // she has worked it out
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
    step.StartWhen(IsHome);
    step.StartWhen(FogOpen("Fog 402"));
    step.StartWhen(QuestIs("9_CreatePiece_PR_C5", QuestState::New));
    step.CompleteWhen(Never());
    step.EndWhen(MorePiecesThan(AM, 0));  // it stands
});

// A cottage that takes its time.
class SpeedUpTutorialStep : public BaseTutorialStep {
public:
    Handle<Piece> Site() const {
        constexpr int kLong = 31;  // seconds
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
    step.StartWhen(IsHome);
    step.CompleteWhen(Never());
    step.EndWhen(LevelIs(8));
});

// The first site that needs a builder: at the site, then at the button that sends him.
class BuildFakeTutorialStep : public SiteTutorialStep {
    void OnFrame() override {
        PointAtSites({A4Fake}, ViewType::BuildingBubble);
        BoardArrowTutorialStep::OnFrame();
    }
};
const InTutorial<BuildFakeTutorialStep> build(Lesson::BuildingSite, [](auto& step) {
    step.Name = "buildfake";
    step.StartWhen(IsHome);
    step.StartWhen(MorePiecesThan(A4Fake, 0));
    step.CompleteWhen(BuiltOrKnown(A4Fake, A4));
});
}  // namespace
