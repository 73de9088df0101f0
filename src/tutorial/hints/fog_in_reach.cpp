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
// Moves the camera to a fog as soon as the player has earned enough lamplight to clear one. Does nothing if the player
// already had enough for a fog before.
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
                                                  constexpr double kRetryDelay = 1;  // In seconds.
                                                  const auto lessons = BoardPart<TutorialLogicComponent>();
                                                  const bool busy = BoardPart<OpenQuestion>()->IsThere() ||
                                                                    (lessons && lessons->IsIslandBlocked());
                                                  if (busy) Tween(this).Wait(kRetryDelay).Call([this] { Lead(); });
                                                  else GameData<FogsDataManager>()->Focus(false);
                                              }});
    }
};
}  // namespace

std::shared_ptr<IECSComponent> NewFogInReach() { return New<FogInReach>(); }
