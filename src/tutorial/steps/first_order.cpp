// The first order: arrows over the fruit that it takes, then over the dish and the fog that smells it.
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "fields/fogs_data_manager.h"
#include "render/piece_board_element_view.h"
#include "tutorial/conditions.h"
#include "tutorial/step_kinds.h"
#include "views/hint_arrow.h"
#include "views/view_definition.h"

namespace {
using namespace PieceType;

class OrderTutorialStep : public BoardArrowTutorialStep {
    bool shows_fog_ = false;
    Handle<SceneObject> pointed_;  // the fog, or what it asks
    Handle<HintArrowView> arrow_;

    void OnAdded() override {
        if (CurrencyHelper::Balance(Currency::Order) > 0) return;  // she knows how
        const auto enough = [this] {
            if (PointedAt() == std::vector<int>{PR_C5}) PointAt({});
        };
        const auto show = [this] {
            PointAt({RC_I});
            shows_fog_ = true;
        };
        const auto hide = [this] {
            PointAt({});
            shows_fog_ = false;
            HideFog();
        };
        CompleteWhen(MorePiecesThan(PR_C5, 1), [this] { PointAt({PR_C5}); });
        CompleteWhen(CurrencyReaches({"PR_C5"}, 3), enough);
        CompleteWhen(CurrencyReaches({std::string(Currency::Order)}, 1), enough);
        CompleteWhen(LevelIs(3), show);
        CompleteWhen(MorePiecesThan(RC_I, 1), show);
        CompleteWhen(PieceCountIs(RC_I, 0), hide);
        CompleteWhen(PiecesChangedBy(RC_I, -1), hide);
    }

    void OnFrame() override {
        BoardArrowTutorialStep::OnFrame();
        const auto fogs = GameData<FogsDataManager>();
        const auto fog = shows_fog_ && fogs ? fogs->GetNextFog() : nullptr;
        const auto center = fog ? fogs->GetFogPositionByUid(fog->Uid) : std::nullopt;
        const auto piece = center ? Board().BoardLogic()->GetPieceAt(center->SetZ(BoardLayer::Piece)) : nullptr;
        const auto panels = piece ? piece->GetComponent<ViewDefinitionComponent>() : nullptr;
        const auto asks = panels ? panels->GetView<UIBoardView>(ViewType::Bubble) : nullptr;
        Handle<SceneObject> target;
        float height = 0.5F;
        if (asks && asks->IsShow()) target = asks->Where(), height = asks->GetHeight() + 0.3F;
        else if (piece && piece->ActorView()) target = piece->ActorView()->Where();
        if (target == pointed_) return;
        HideFog();
        pointed_ = target;
        if (target) arrow_ = HintArrowView::At(*target, {.offset = {0, height}, .loop = true});
    }
    void HideFog() {
        pointed_ = nullptr;
        if (const auto arrow = std::exchange(arrow_, nullptr)) arrow->Remove();
    }
    void OnPause() override {
        BoardArrowTutorialStep::OnPause();
        HideFog();
    }
    void OnComplete() override {
        BoardArrowTutorialStep::OnComplete();
        HideFog();
    }
};
const InTutorial<OrderTutorialStep> order(Lesson::FirstOrder, [](auto& step) {
    step.Name = "order";
    step.IsAnyStartCondition = true;
    step.StartWhen(StepDone(4));
    step.StartWhen(QuestIs("65_CompleteOrder", QuestState::New));
    step.EndWhen(FogOpen("Fog 3_1"));
});
}  // namespace
