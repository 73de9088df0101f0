// Lesson about the first order: arrows point at the bed and its fruit, then at the dish and the fog that needs it.
#include "board/piece_type.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "tutorial/conditions.h"
#include "tutorial/step_kinds.h"
#include "world/life.h"

namespace {
using namespace PieceType;
constexpr auto kFog = "Fog 3_1";  // This fog needs the first dish.
constexpr auto kFirstOrder = "65_CompleteOrder";

class OrderTutorialStep : public BoardArrowTutorialStep {
    bool wants_fruit_ = false, shows_fog_ = false;
    NextFogArrow fog_;

    void OnAdded() override {
        // If the player has cooked before, this lesson isn't needed: without conditions, it completes as soon as it
        // starts.
        if (CurrencyHelper::Balance(Currency::Order) > 0) return;
        constexpr int kFruit = 3;
        const auto want = [this] { wants_fruit_ = !shows_fog_ && CurrencyHelper::Balance("PR_C5") < kFruit; };
        const auto enough = [this] {
            if (std::exchange(wants_fruit_, false)) PointAt({});
        };
        const auto show = [this] {
            PointAt({RC_I});
            wants_fruit_ = false;
            shows_fog_ = true;
        };
        const auto unwrapped = [this] {
            if (shows_fog_) PointAt({});
        };
        CompleteWhen(MorePiecesThan(PR_C5, 1), want);
        CompleteWhen(CurrencyReaches({"PR_C5"}, kFruit), enough);
        CompleteWhen(CurrencyReaches({std::string(Currency::Order)}, 1), enough);
        const auto can_cook = [] {  // Also true if the player has cooked already.
            return CurrencyHelper::Balance("PR_C5") >= kFruit || CurrencyHelper::Balance(Currency::Order) > 0;
        };
        CompleteWhen([=, level = LevelAtLeast(3)] { return level() && can_cook(); }, show);
        CompleteWhen(MorePiecesThan(RC_I, 1), show);
        CompleteWhen(PieceCountIs(RC_I, 0), unwrapped);
        CompleteWhen(PiecesChangedBy(RC_I, -1), unwrapped);
        CompleteWhen(QuestAtLeast(kFirstOrder, QuestState::New), want);
        CompleteWhen(Never());  // The step ends when the fog is cleared, see its EndWhen().
    }
    bool GetsArrow(const Handle<Piece>& piece) const override {  // Beds get an arrow only when ripe.
        const auto bed = dynamic_cast<WorkplaceLifeComponent*>(piece->GetComponent<LifeComponent>().Get());
        return !bed || !bed->TimerMain()->IsStarted;
    }

    void OnFrame() override {
        if (wants_fruit_) PointAt({AnyPieceOf({PR_C5})() ? PR_C5 : PR_C4});
        if (shows_fog_) fog_.Point(Board(), kFog);
        BoardArrowTutorialStep::OnFrame();  // Shows no arrow while the fog has one.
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
    step.StartWhen(QuestAtLeast(kFirstOrder, QuestState::New));
    step.EndWhen(FogOpen(kFog));
});
}  // namespace
