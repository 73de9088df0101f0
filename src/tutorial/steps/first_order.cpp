// The first order: arrows over the fruit that it takes, then over the dish and the fog that smells it.
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "tutorial/conditions.h"
#include "tutorial/step_kinds.h"

namespace {
using namespace PieceType;
constexpr auto kFog = "Fog 3_1";  // that smells the dish

class OrderTutorialStep : public BoardArrowTutorialStep {
    bool shows_fog_ = false;
    NextFogArrow fog_;

    void OnAdded() override {
        if (CurrencyHelper::Balance(Currency::Order) > 0) return;  // she knows how
        const auto points_at_fruit = [this] { return PointedAt() == std::vector<int>{PR_C5}; };
        const auto enough = [this, points_at_fruit] {
            if (points_at_fruit()) PointAt({});
        };
        const auto show = [this] {
            PointAt({RC_I});
            shows_fog_ = true;
        };
        const auto hide = [this] {
            PointAt({});
            shows_fog_ = false;
            fog_.Hide();
        };
        CompleteWhen(MorePiecesThan(PR_C5, 1), [this] { PointAt({PR_C5}); });
        CompleteWhen(CurrencyReaches({"PR_C5"}, 3), enough);
        CompleteWhen(CurrencyReaches({std::string(Currency::Order)}, 1), enough);
        CompleteWhen([points_at_fruit, level = LevelIs(3)] { return level() && !points_at_fruit(); }, show);
        CompleteWhen(MorePiecesThan(RC_I, 1), show);
        CompleteWhen(PieceCountIs(RC_I, 0), hide);
        CompleteWhen(PiecesChangedBy(RC_I, -1), hide);
    }

    void OnFrame() override {
        if (shows_fog_) fog_.Point(Board(), kFog);
        BoardArrowTutorialStep::OnFrame();  // unless the fog has the arrow
    }
    void OnPause() override {
        BoardArrowTutorialStep::OnPause();
        fog_.Hide();
    }
    void OnComplete() override {
        BoardArrowTutorialStep::OnComplete();
        fog_.Hide();
    }
};
const InTutorial<OrderTutorialStep> order(Lesson::FirstOrder, [](auto& step) {
    step.Name = "order";
    step.IsAnyStartCondition = true;
    step.StartWhen(StepDone(Lesson::Builders));
    step.StartWhen(QuestIs("65_CompleteOrder", QuestState::New));
    step.EndWhen(FogOpen(kFog));
});
}  // namespace
