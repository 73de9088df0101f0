#include "economy/workers.h"
#include "merge/board_manipulator.h"
#include "tutorial/hints/hints.h"
#include "ui/hint_line.h"
#include "views/hint_arrow.h"
#include "world/garden/tree.h"

namespace {
// Shows what to clear first, so that the player gets to the piece that she tapped; and for which builder to wait.
class OutOfReach : public Component<OutOfReach>, public IBoardTouchGuide {
public:
    void OnRegisterEntity(ECSEntity& board) override {
        if (const auto workers = board.GetComponent<WorkersComponent>())
            workers->OnAllBusy.Connect(this, [](BoardPosition first, const std::vector<Handle<TimerComponent>>&) {
                HintArrowView::Over(first, {.focus = true});
            });
    }
    std::optional<int> PriceToClear(const Piece& obstacle) const override {
        const auto life = obstacle.GetComponent<LifeComponent>();
        const auto* tree = dynamic_cast<const ObstacleLifeComponent*>(life.Get());
        return tree ? std::optional(tree->CalculateResultPrice()) : std::nullopt;
    }
    void OnOutOfReach(Piece&, Handle<Piece> clearFirst) override {
        HintLine::AddError("message.error.pieceLock");
        if (clearFirst) HintArrowView::Over(*clearFirst, {.focus = true});
    }
};
}  // namespace

std::shared_ptr<IECSComponent> NewOutOfReach() { return New<OutOfReach>(); }
