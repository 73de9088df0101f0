#include "monetization/ad_player.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "engine/app/application.h"
#include "engine/scene/tween.h"
#include "engine/system/native.h"
#include "engine/system/plain_text.h"
#include "monetization/ad_facade.h"
#include "monetization/ad_limits.h"
#include "profile/base_information.h"
#include "ui/message.h"
#include "ui/waiting.h"

using KVOSDK::kvoRewardedVideo;

namespace {
void TellWhyNot(const std::string& reason) {
    Message::TellError(LocalizationService::Get("window.flyingAd.error." + reason));
}
std::string ReasonOf(std::string_view fault) {  // by the number of the mediating service, with which it begins
    const int code = ReadInt(fault.substr(0, fault.find(' '))).value_or(0);
    if (code == 520) return "no.internet";
    return code == 509 || code == 524 || code == 526 ? "no.videos" : "something.wrong";
}
}  // namespace

bool AdPlayer::Start() try {
    SetConsent();  // before it hears anything else
    SetPlayer();
    kvoRewardedVideo::initialize();
    auto& notices = KVOSDK::NotificationCenter::Instance();
    notices.AddObserver({this, &AdPlayer::OnOpened}, "AD_OPENED");
    notices.AddObserver({this, &AdPlayer::OnRewarded}, "AD_REWARDED");
    notices.AddObserver({this, &AdPlayer::OnClosed}, "AD_CLOSED");
    notices.AddObserver({this, &AdPlayer::OnFailed}, "AD_FAILED");
    Application::OnPause.Connect(this, &AdPlayer::OnPause);
    return true;
} catch (const NoNativeClass&) { return false; } catch (const NativeError& error) {
    LogBook::Warning("No videos: " + std::string(error.what()));
    return false;
}
void AdPlayer::OnPause(bool paused) {
    Tween::Kill(this);
    if (paused) return;
    SetPlayer();
    if (is_waiting_ || stillness_) WaitForWord();
}
// Some videos never say that they are over, but whoever is back in the game has left hers; and some tell of the reward
// a moment later. What comes after that is still paid.
void AdPlayer::WaitForWord() {
    Tween::Kill(this);
    Tween(this).RealTime().Wait(is_closed_ ? 3 : 10).Call([this] {
        OnClosed("");
        StopWaiting();
    });
}
void AdPlayer::StopWaiting() {
    if (std::exchange(is_waiting_, false)) Waiting::Hide();
}
void AdPlayer::SetConsent() {
    kvoRewardedVideo::setConsent(
        KVOSDK::kvoManager::didAcceptPolicyControl(KVOSDK::kvoCommon::THIRDPARTYTARGETEDADVERTISING));
}

void AdPlayer::SetPlayer() {
    const auto player = Saved<BaseInformationSaveComponent>();
    if (!player) return;
    try {
        kvoRewardedVideo::setPlayer(CurrencyHelper::Balance(Currency::Level), player->CreationTimestamp,
                                    static_cast<int>(player->IapsList.size()), HasPaidLately());
    } catch (const NativeError&) {}  // there are videos without it, too
}

bool AdPlayer::IsAvailable(std::string_view place) try {
    const auto limits = Saved<AdSaveComponent>();
    return limits && !limits->IsLimited(place) && kvoRewardedVideo::isReady(std::string(place));
} catch (const NativeError&) { return false; }
void AdPlayer::Play(std::string_view place, Later<> on_rewarded, Later<> on_closed) {
    if (!IsAvailable(place)) {
        on_closed();
        return TellWhyNot(Native::Side().Online() ? "no.videos" : "no.internet");
    }
    place_ = place;
    on_rewarded_ = std::move(on_rewarded);
    on_closed_ = std::move(on_closed);
    is_closed_ = is_rewarded_ = false;
    is_waiting_ = true;
    Tween::Kill(this);
    Tween(this).RealTime().Wait(60).Call([this] {
        if (!stillness_) GiveUp("nobody answers");  // it may still come, and pay
    });
    Waiting().Show();
    try {
        kvoRewardedVideo::show(place_);
    } catch (const NativeError& error) { OnFailed(error.what()); }
}
void AdPlayer::OnRewarded(const std::string&) {
    is_rewarded_ = true;
    if (!is_closed_) return;
    StopWaiting();
    on_rewarded_.Once();
}
void AdPlayer::OnClosed(const std::string&) {
    stillness_.reset();
    if (std::exchange(is_closed_, true)) return;
    if (const auto limits = Saved<AdSaveComponent>()) limits->Consume(place_);
    on_closed_.Once();
    is_rewarded_ ? OnRewarded("") : WaitForWord();
}
void AdPlayer::OnFailed(const std::string& why) {
    if (!is_closed_) on_rewarded_ = {};
    GiveUp(why);
}
void AdPlayer::GiveUp(const std::string& why) {
    stillness_.reset();
    if (std::exchange(is_closed_, true)) return;
    StopWaiting();
    LogBook::Warning("No video: " + why);
    on_closed_.Once();
    TellWhyNot(ReasonOf(why));
}
