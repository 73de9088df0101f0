#include "economy/workers.h"
#include "fields/fogs_data_manager.h"
#include "merge/board_manipulator.h"
#include "tutorial/hints/hints.h"
#include "tutorial/hints/pointers.h"
#include "ui/hint_line.h"
#include "views/hint_arrow.h"
#include "world/garden/tree.h"

namespace {
// When the player taps a piece out of reach, points at the obstacle to clear first. When no builder is free, points at
// the job that ends first. Before the player has any builders, points at the fog that hides them.
class OutOfReach : public Component<OutOfReach>, public IBoardTouchListener {
public:
    void OnRegisterEntity(ECSEntity& board) override {
        const auto workers = board.GetComponent<WorkersComponent>();
        if (!workers) return;
        workers->OnAllBusy.Connect(this, [](BoardPosition first, const std::vector<Handle<TimerComponent>>&) {
            HintArrowView::Over(first, {.focus = true});
        });
        workers->OnNoneYet.Connect(this, &OutOfReach::PointAtSleepingBuilders);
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

private:
    void PointAtSleepingBuilders() {
        for (const auto& [cell, fog] : GameData<FogsDataManager>()->VisibleFogPositions()) {
            if (!fog->Pieces.contains("Worker1")) continue;
            HintLine::AddError("message.error.workerAsleep");  // Replaces the message that all builders are busy.
            PointAtFog(fog->Uid);
            return;
        }
    }
};
}  // namespace

std::shared_ptr<IECSComponent> NewOutOfReach() { return New<OutOfReach>(); }
