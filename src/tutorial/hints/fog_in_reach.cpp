#include "board/first_board.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "engine/scene/tween.h"
#include "fields/fogs_data_manager.h"
#include "tutorial/hints/hints.h"
#include "tutorial/tutorial.h"
#include "ui/safe_queue.h"
#include "views/open_question.h"

namespace {
// Earned lamplight that lifts a fog leads there, when there was none that she could lift before.
class FogInReach : public Component<FogInReach> {
public:
    void OnRegisterEntity(ECSEntity&) override {
        if (const auto purse = PurseService::Current()) purse->OnDeal.Connect(this, &FogInReach::OnDeal);
    }

private:
    void OnDeal(const Deal& deal) {
        if (deal.Product != Currency::Mana || !deal.Prices.empty()) return;
        const auto fogs = GameData<FogsDataManager>();
        const int lamplight = CurrencyHelper::Balance(Currency::Mana);
        if (fogs && fogs->CanAnyBeLifted(lamplight) && !fogs->CanAnyBeLifted(lamplight - deal.Amount)) Lead();
    }
    void Lead() {
        DefaultSafeQueueBuilder::BuildAndRun("FogInReach", SafeQueuePriority::CAMERA_MOVE_HINT, true,
                                             {this, [this] {
                                                  constexpr double kLater = 1;  // seconds
                                                  const auto lessons = BoardPart<TutorialLogicComponent>();
                                                  const bool busy = BoardPart<OpenQuestion>()->IsThere() ||
                                                                    (lessons && lessons->IsTaken());
                                                  if (busy) Tween(this).Wait(kLater).Call([this] { Lead(); });
                                                  else GameData<FogsDataManager>()->Focus(false);
                                              }});
    }
};
}  // namespace

std::shared_ptr<IECSComponent> NewFogInReach() { return New<FogInReach>(); }
