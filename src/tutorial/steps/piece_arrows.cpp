// Lessons that only point, and leave the player free: at a mine, a plinth, a building that can be hurried, a site.
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "engine/scene/tween.h"
#include "profile/field_names.h"
#include "render/queued_camera.h"
#include "tutorial/conditions.h"
#include "tutorial/step_kinds.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"
#include "views/hint_arrow.h"
#include "views/view_definition.h"
#include "world/building.h"
#include "world/skip_timer.h"

namespace {
using namespace PieceType;
const std::string kHome(GameFieldNames::MAIN_FIELD_NAME);

void LookAt(BoardPosition cell, bool unlessHeld) {
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, cell, {.isAllLock = unlessHeld});
}
Handle<UIBoardView> ShownAbove(const Piece& piece, ViewType kind) {
    const auto views = piece.GetComponent<ViewDefinitionComponent>();
    const auto view = views ? views->GetView<UIBoardView>(kind) : nullptr;
    return view && view->IsShow() ? view : nullptr;
}

// The rubble first, until she has asked what it takes; then the mine, until she has seen how it is worked.
class MineTutorialStep : public BoardArrowTutorialStep {
    struct Goal {
        int type;
        ViewType answer;
        bool found = false;
    } goals_[4] = {{MN_A, ViewType::Bubble},
                   {MN_B, ViewType::Bubble},
                   {MN_A1, ViewType::ObstacleBubble},
                   {MN_B1, ViewType::ObstacleBubble}};
    bool known_ = false;  // from before the last start

    void OnAdded() override { known_ = StepStarted(13)(); }
    void OnPerform() override {
        const auto cells = Board().BoardLogic()->PositionsCache();
        for (const int type : {MN_A, MN_B})
            if (const auto at = cells->GetPiecePositionsByType(type); !known_ && !at.empty()) {
                LookAt(at.front(), false);
                break;
            }
    }
    void OnFrame() override {
        std::vector<int> left;
        for (auto& goal : goals_) {
            const auto cells = GetPositions({goal.type});
            if (goal.found || cells.empty()) continue;
            goal.found = bool(ShownAbove(*Board().BoardLogic()->GetPieceAt(cells.front()), goal.answer));
            if (!goal.found) left.push_back(goal.type);
            else if (goal.type == MN_A1) return Finish();
        }
        if (left != PointedAt()) PointAt(left);
        BoardArrowTutorialStep::OnFrame();
    }
};
const InTutorial<MineTutorialStep> mine(13, [](auto& step) {
    step.Name = "mine";
    step.StartWhen(OnField(kHome));
    step.StartWhen(FogOpen("Fog 6_1"));
    step.CompleteWhen(Never());
    step.EndWhen([] { return MorePiecesThan(MN_A2, 0)() || MorePiecesThan(MN_A3, 0)(); });  // she has worked it out
});

class PedestalTutorialStep : public BoardArrowTutorialStep {
    void OnPerform() override {
        offset = {};
        if (const auto ui = UIService::Current())
            ui->OnShowWindowEvent.Connect(this, [this](const std::string& window) {
                if (window == "HelpMonumentWindow") Finish();
            });
        const auto plinths = Board().BoardLogic()->PositionsCache()->GetPiecePositionsByType(AMFake);
        if (!plinths.empty()) LookAt(plinths.front().Up(), true);
        PointAt({AMFake});
    }
};
const InTutorial<PedestalTutorialStep> pedestal(17, [](auto& step) {
    step.Name = "wonderspedestals";
    step.IsIgnoreUi = true;
    step.StartWhen(OnField(kHome));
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

    void OnAdded() override {
        StartWhen([this] { return static_cast<bool>(Site()); });
    }
    void OnPerform() override {
        if (const auto site = Site()) LookAt(site->CachedPosition().Up(), true);
        UIService::Current()->OnShowWindowEvent.Connect(this, [this](const std::string& window) {
            if (window == SkipTimerOffer::kWindow) Finish();
        });
    }
    void OnFrame() override {
        const auto site = Site();
        if (site == pointed_) return;
        OnPause();
        pointed_ = site;
        if (site) HintArrowView::Over(*site, {.loop = true});
    }
    void OnPause() override {
        if (const auto piece = std::exchange(pointed_, nullptr)) HintArrowView::RemoveFrom(*piece);
    }
    void OnComplete() override { OnPause(); }
};
const InTutorial<SpeedUpTutorialStep> speed_up(23, [](auto& step) {
    step.Name = "speedup";
    step.StartWhen(OnField(kHome));
    step.CompleteWhen(Never());
    step.EndWhen(LevelIs(8));
});

// The first site that needs a builder: at the site, then at the button that sends him.
class BuildFakeTutorialStep : public BoardArrowTutorialStep {
    Handle<UIBoardView> asks_;
    Handle<HintArrowView> arrow_;

    void OnFrame() override {
        Handle<UIBoardView> asks;
        for (const auto& cell : GetPositions({A3Fake}))
            if (!asks) asks = ShownAbove(*Board().BoardLogic()->GetPieceAt(cell), ViewType::BuildingBubble);
        if (asks != asks_) {
            RemoveArrow();
            asks_ = asks;
            if (asks)
                arrow_ = HintArrowView::At(*asks->Where(), {.offset = {0, asks->GetHeight() + 1.5F}, .loop = true});
        }
        const std::vector<int> sites = asks ? std::vector<int>() : std::vector<int>{A3Fake};
        if (sites != PointedAt()) PointAt(sites);
        BoardArrowTutorialStep::OnFrame();
    }
    void RemoveArrow() {
        if (const auto arrow = std::exchange(arrow_, nullptr)) arrow->Remove();
        asks_ = nullptr;
    }
    void OnPause() override {
        BoardArrowTutorialStep::OnPause();
        RemoveArrow();
    }
    void OnComplete() override {
        BoardArrowTutorialStep::OnComplete();
        RemoveArrow();
    }
};
const InTutorial<BuildFakeTutorialStep> build(24, [](auto& step) {
    step.Name = "buildfake";
    step.StartWhen(OnField(kHome));
    step.StartWhen(MorePiecesThan(A3Fake, 0));
    step.CompleteWhen(BuiltOrKnown(A3Fake, A3));
});
}  // namespace
