// Lessons of the second and third minute: the player clears the first fog with lamplight, gets two builders, and lets
// them clear driftwood.
#include <algorithm>
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/workers.h"
#include "engine/scene/tween.h"
#include "merge/group_actions.h"
#include "merge/scatter_actions.h"
#include "pieces/matchable_piece.h"
#include "quests/start_conditions.h"
#include "render/queued_camera.h"
#include "tutorial/conditions.h"
#include "tutorial/step_kinds.h"
#include "tutorial/tutorial.h"
#include "ui/safe_queue.h"
#include "views/animations/animation_overrides.h"
#include "views/hint_arrow.h"
#include "views/view_definition.h"

namespace {
using namespace PieceType;
constexpr float kWideZoom = 0.45F;

template <class View>
Handle<View> Panel(const Handle<Piece>& piece, ViewType type) {
    const auto panels = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr;
    const auto view = panels ? panels->GetView<View>(type) : nullptr;
    return view && view->IsShow() ? view : nullptr;
}

class HighlightFogTutorialStep : public BaseTutorialStep {
    void OnPerform() override {
        HoldSaving();
        Tutorial().MoveCameraHard({20, 12, 0}, kWideZoom);
        EjectLight();
    }

    // Throws a piece of lamplight out of the princess, unless the board has such a piece already.
    void EjectLight() {
        const auto& pieces = *Board().BoardLogic()->PositionsCache();
        if (pieces.GetCountByType(Mana1) > 0) return;
        auto from = pieces.GetPiecePositionsByFilter(PieceTypeFilter::Character);
        if (from.empty()) from = pieces.GetPiecePositionsByType(NPC_A1);
        const auto eject = New<EjectionPieceAction>();
        eject->From = from.empty() ? BoardPosition{20, 12, BoardLayer::Piece} : from.front();
        eject->Pieces[Mana1] = 1;
        eject->OnNoRoom = [](const auto&) { CurrencyHelper::Grant({{Currency::Mana, 3}}); };
        Board().ActionExecutor()->AddAction(eject);
    }

    void OnFrame() override {
        const auto light = Light();
        if (!light_ && !light && Seconds() > kLightComes) fog_.Point(Board());
        if (light == light_) return;
        light_ = light;
        if (!light) return;  // If the player has collected the lamplight, no arrow is needed.
        if (const auto drag = light->GetComponent<DraggablePieceComponent>()) drag->Locker()->Lock(*this, false);
        HintArrowView::Over(*light, {.loop = true});
    }
    Handle<Piece> Light() const {
        const auto at = Board().BoardLogic()->PositionsCache()->GetUnlockedPiecePositionsByType(Mana1);
        return at.size() == 1 ? Board().BoardLogic()->GetPieceAt(at.front()) : nullptr;
    }

    void OnComplete() override {
        fog_.Hide();
        if (light_)
            if (const auto drag = light_->GetComponent<DraggablePieceComponent>()) drag->Locker()->Unlock(*this, true);
    }
    static constexpr double kLightComes = 2;  // Seconds until the lamplight has landed.
    Handle<Piece> light_;
    NextFogArrow fog_;
};
const InTutorial<HighlightFogTutorialStep> fog(Lesson::Fog, [](auto& step) {
    step.Name = "openfog";
    step.StartWhen(QuestAtLeast("2_ClearFog", QuestState::New));
    step.CompleteWhen(QuestAtLeast("2_ClearFog", QuestState::InProgress));
    step.EndWhen(QuestAtLeast("2_ClearFog", QuestState::InProgress));
});

// Moves the builders from the board to their currency panel. If some are missing on the board, the player still gets
// all of them.
class WorkerTutorialStep : public BaseTutorialStep {
    void OnAdded() override {
        StartWhen(QuestAtLeast("4_CreatePiece_A2", QuestState::New));
        // The builders are in this fog. It needn't be the first one that the player clears.
        StartWhen(FogOpen("Fog 1_1"));
        CompleteWhen([this] { return hired_; });
    }
    void OnPerform() override {
        DefaultSafeQueueBuilder::BuildAndRun("remove_workers", SafeQueuePriority::DEFAULT, true,
                                             {this, &WorkerTutorialStep::WelcomeThem}, WaitForRest::No);
    }
    void WelcomeThem() {
        const auto& logic = *Board().BoardLogic();
        const auto is_landing = [&](auto& at) { return logic.IsLockedCell(at, {typeid(TutorialLogicComponent)}); };
        if (std::ranges::none_of(logic.PositionsCache()->GetPiecePositionsByType(Worker1), is_landing)) Hire();
        else Tween(this).Wait(0.2).Call([this] { WelcomeThem(); });
    }
    void Hire() {
        const std::string worker(Currency::Worker);
        const auto builders = Board().BoardLogic()->PositionsCache()->GetPiecePositionsByType(Worker1);
        for (const auto& at : builders) {
            const auto leave = New<CollapsePieceToAction>();
            leave->To = at;
            leave->Positions = {at};
            leave->AnimationResourceSearch = AnimationOverrideDataService::OnDestroyFromBoard;
            Board().ActionExecutor()->PerformAction(leave);
            CurrencyHelper::Grant({{worker, 1}})->Fly(Board().BoardDef()->GetScreenPosition(at.X, at.Y));
        }
        const auto team = Board().GetComponent<WorkersComponent>();
        const int missing = CurrencyHelper::Balance(Currency::WorkerLimit) - CurrencyHelper::Balance(worker);
        if (missing > 0 && !(team && team->GetFirstTime() > 0)) CurrencyHelper::Grant({{worker, missing}});
        hired_ = true;
        Tutorial().UpdateHard();
    }
    bool hired_ = false;
};
const InTutorial<WorkerTutorialStep> workers(Lesson::Builders, [](auto& step) {
    step.IsIgnoreUi = true;
    step.StartWhen(LevelAtLeast(2));
});

// Points at trees with uncollected pieces first, then at the other trees. No arrow while the player is asked whether to
// clear a tree.
class TreeTutorialStep : public BoardArrowTutorialStep {
    static constexpr int kTrees[] = {OB1_TT, OB2_TT};

    void OnPerform() override {
        GiveUpWhen([this] { return GetPositions({std::begin(kTrees), std::end(kTrees)}).empty(); }, "no driftwood");
        const auto trees = GetPositions({std::begin(kTrees), std::end(kTrees)});
        if (!trees.empty()) QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, trees.front());
    }
    void OnFrame() override {
        const auto team = Board().GetComponent<WorkersComponent>();
        const bool busy = team && team->GetFirstTime() > 0;
        const std::vector<int> trees(std::begin(kTrees), std::end(kTrees));
        bool anything_left = false;
        Handle<UIBoardView> question;
        for (const auto& at : GetPositions(trees)) {
            const auto tree = Board().BoardLogic()->GetPieceAt(at);
            anything_left |= HasLeftSomething(tree);
            if (!question) question = Panel<UIBoardView>(tree, ViewType::ObstacleBubble);
        }
        if (question) Nudge(*question);
        if (question || (busy && !anything_left) || anything_left != std::exchange(to_collect_, anything_left))
            PointAt({});
        else PointAt(trees);
        BoardArrowTutorialStep::OnFrame();
    }
    bool GetsArrow(const Handle<Piece>& tree) const override { return HasLeftSomething(tree) == to_collect_; }
    static bool HasLeftSomething(const Handle<Piece>& tree) {
        return static_cast<bool>(Panel<UIBoardView>(tree, ViewType::RewardsBubble));
    }
    bool to_collect_ = false;
};
const InTutorial<TreeTutorialStep> trees(Lesson::Trees, [](auto& step) {
    const char* quest = QuestOfFirstTrees();
    step.Name = "choptree";
    step.StartWhen(CurrencyReaches({"Worker"}, 1));
    // Wait for the quest: if an arrow came earlier, the player could use up driftwood that the quest needs.
    step.StartWhen(QuestAtLeast(quest, QuestState::New));
    step.CompleteWhen(QuestAtLeast(quest, QuestState::Completed));
});
}  // namespace
