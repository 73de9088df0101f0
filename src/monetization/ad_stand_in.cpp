// Simulates video ads for ./play --store and tests: a window that closes by itself after 5 seconds. If the player
// closes it earlier, they get no reward.
#include "bridge/stand_in.h"
#include "core/localization.h"
#include "engine/scene/moves.h"
#include "engine/system/native_stand_in.h"
#include "monetization/ad_facade.h"
#include "monetization/store_stand_in.h"
#include "ui/ui_manager.h"

namespace {
struct PretendVideo {
    static constexpr auto kWindow = "PretendVideoWindow";
};
class PretendVideoWindow : public Showing<PretendVideo, Popup> {
public:
    static void Describe(Fields<PretendVideoWindow>& f) { f.Bind("#message", &PretendVideoWindow::message_); }
    void OnShow() override {
        watched_ = false;
        message_->SetText(LocalizationService::Get("window.pretendVideo.message"));
    }
    void OnOpened() override {
        SendNotification("AD_OPENED", "");
        Tween(this).RealTime().Wait(5).Call([this] {
            watched_ = true;
            Close();
        });
    }
    void OnClose() override { Tween::Kill(this); }
    void OnClosed() override {
        if (watched_) SendNotification("AD_REWARDED", "");
        SendNotification("AD_CLOSED", "");
    }

private:
    Handle<Label> message_;
    bool watched_ = false;
};
const InTemplates<PretendVideoWindow, Popup> registered("PretendVideoWindow");

const NativeStandIn::Part kVideos([](NativeStandIn& side) {
    constexpr auto kClass = KVOSDK::kvoRewardedVideo::kClass;
    side.On(kClass, "initialize", [](const NativeValues&) {
        if (!StoreStandIn::is_open) throw NoNativeClass("this device has no video ads");
        return NativeValue();
    });
    side.On(kClass, "setConsent");
    side.On(kClass, "setPlayer");
    side.On(kClass, "isReady", true);
    side.On(kClass, "show", [](const NativeValues&) {
        UIService::Current()->ShowWindow(PretendVideo{});
        return NativeValue();
    });
});
}  // namespace
