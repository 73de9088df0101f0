// Moments for screenshots: offers for real money, their icons and a video ad.
#include "core/game_time.h"
#include "economy/ads.h"
#include "engine/app/moment.h"
#include "engine/ui/controls.h"
#include "monetization/offer_data_manager.h"
#include "monetization/store_stand_in.h"
#include "ui/ui_manager.h"

namespace {
// Opens the main screen with offers that began 100 minutes ago.
void Begin(std::initializer_list<const char*> uids) {
    StoreStandIn::is_open = true;
    Moment::Show("main");
    const auto past = Saved<OfferSaveComponent>();
    for (const char* uid : uids) {
        past->Forget(uid, DateTime::Max());  // The offer may have begun by itself.
        past->Active.push_back({uid, DateTimeExtension::GetCurrentTime() - TimeSpan::Of(6000), {}});
    }
    GameData<OfferDataManager>()->OnChanged();
}
void Open(const char* uid) {
    Begin({uid});
    GameData<OfferDataManager>()->ShowPopup(uid);
    Moment::Frames(90);
}
const Moment three("special-offer", [] { Open("starter1b"); });
const Moment one("special-offer-one", [] { Open("energy1"); });
const Moment once("special-offer-once", [] { Open("CompleteHero1"); });
const Moment icons("offer-icons", [] {
    Begin({"starter1a", "workers1"});
    Moment::Frames(90);
});
const Moment more("offer-icons-more", [] {
    Begin({"starter1a", "starter2", "workers1", "HeroBoost1-3000400"});
    Moment::Frames(90);
});
const Moment treasure("offer", [] {
    Moment::Show("offer-icons-more");
    const auto screen = UIService::Current()->GetShowed("MainWindow");
    screen->Owner()->Find("rightButtonsCanvasGroups/offerSlots/more")->Get<Button>()->OnClick(0);
    Moment::Frames(90);
});
const Moment in_shop("shop-offer", [] {
    Begin({"starter1a", "workers1"});
    UIService::Current()->ShowWindow("HardShopWindow");
    Moment::Frames(90);
});
const Moment video("video", [] {
    StoreStandIn::is_open = true;
    Moment::Show("main");
    AdsService::Current()->Play(AdPlace::SpeedUp, {}, {});
    Moment::Frames(90);
});
}  // namespace
