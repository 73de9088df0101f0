// Lessons about pieces that are in the way: retired crops, fallow beds and parcels.
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "engine/base/holds.h"
#include "pieces/match_definition.h"
#include "quests/retired_crops.h"
#include "tutorial/conditions.h"
#include "tutorial/step_kinds.h"
#include "views/hint_arrow.h"

namespace {

// Points at one piece of a retired crop at a time, the nearest to the middle of the screen.
class RemovePRTutorialStep : public DelayTutorialStep {
    std::vector<int> crops_;
    Handle<Piece> pointed_;
    bool focus_ = true;

    void OnAdded() override {
        Delay = 0.5;
        const auto chains = New<MatchDefinitionComponent>();
        for (const int fruit : PieceType::GetIdsByFilter(PieceTypeFilter::Ingredient))
            for (const int type : chains->GetChain(fruit))
                if (type != fruit && !Holds(crops_, type)) crops_.push_back(type);
    }
    void OnTick() override {
        if (pointed_ && pointed_->IsValidPieceAt(pointed_->CachedPosition())) return;
        const auto& logic = *Board().BoardLogic();
        const auto middle = logic.EmptyCellsFinder()->ScreenCenter();
        Cells nearest;
        for (const int type : crops_)
            if (logic.PositionsCache()->GetCountByType(type) > 0 && IsCropRetired(type))
                for (const auto& cell : logic.PositionsCache()->GetNearestByType(type, middle, 1, true))
                    nearest.push_back(cell);
        if (nearest.empty()) return;
        pointed_ = logic.GetPieceAt(middle.GetImmediate(nearest, Cells{}, 1).front());
        if (pointed_) HintArrowView::Over(*pointed_, {.focus = std::exchange(focus_, false), .loop = true});
    }
    void OnPause() override {
        if (const auto piece = std::exchange(pointed_, nullptr)) HintArrowView::RemoveFrom(*piece);
    }
    void OnComplete() override { OnPause(); }
};
const InTutorial<RemovePRTutorialStep> retired(Lesson::RetiredCrops, [](auto& step) {
    constexpr auto kTask = "TaskConvertProductEntity";
    step.Name = "removeproduction";
    step.StartWhen(QuestOfKindAtLeast(kTask, QuestState::New));
    step.CompleteWhen(QuestOfKindAtLeast(kTask, QuestState::Completed));
    step.EndWhen(QuestOfKindAtLeast(kTask, QuestState::Claimed));
    step.GiveUpWhen(
        [&step, asked = QuestOfKindAtLeast(kTask, QuestState::New)] { return step.IsPerform() && !asked(); },
        "no quest asks for it any more");
});

void Use(UsePieceTutorialStep& step, const char* name, PieceType::PieceGroup group) {
    step.Name = name;
    for (const auto* def : PieceType::GetPiecesDefs(group)) step.targets.push_back(def->Id);
    step.StartWhen(IsOnMainIsland);
    step.CompleteWhen(Never());
    step.EndWhen(LevelAtLeast(8));
}
const InTutorial<UsePieceTutorialStep> fallow(Lesson::FallowGarden, [](auto& step) {
    Use(step, "deadfield", PieceType::PieceGroup::GardensDead);
});
const InTutorial<UsePieceTutorialStep> parcel(Lesson::Parcel,
                                              [](auto& step) { Use(step, "holder", PieceType::PieceGroup::Holders); });
}  // namespace
