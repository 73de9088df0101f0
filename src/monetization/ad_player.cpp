#include "monetization/ad_player.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/localization.h"
#include "core/system_processor.h"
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
// `fault` begins with the error code of the ad service.
std::string ReasonOf(std::string_view fault) {
    const int code = ReadInt(fault.substr(0, fault.find(' '))).value_or(0);
    if (code == 520) return "no.internet";
    return code == 509 || code == 524 || code == 526 ? "no.videos" : "something.wrong";
}
// Pauses the game and mutes its music until destroyed. Some phones show ads inside the app, so the music would go on.
struct PauseForAd {
    const std::shared_ptr<void> systems = ECSService::PauseSystems();
    PauseForAd() { MuteMusic(true); }
    ~PauseForAd() { MuteMusic(false); }
    PauseForAd(const PauseForAd&) = delete;
    static void MuteMusic(bool on) {
        if (const auto audio = JxAudioService::Current()) audio->Mute("Music", on);
    }
};
}  // namespace

bool AdPlayer::Start() try {
    SetConsent();  // Must come before all other calls to the ad service.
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
    LogBook::Warning("Video ads don't work on this device: " + std::string(error.what()));
    return false;
}
void AdPlayer::OnPause(bool paused) {
    Tween::Kill(this);
    if (paused) return;
    SetPlayer();
    if (IsPlaying()) StartTimeout();
}
// Call when the player is back in the game. Some ads send their last reports late or never:
// - If the ad hasn't reported that it was closed, it counts as closed after 10 seconds.
// - If the ad was closed but hasn't reported a reward, the waiting window stays open for 3 seconds. If the reward
//   arrives even later, the player still gets it.
void AdPlayer::StartTimeout() {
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
    } catch (const NativeError&) {}  // Ignore the error: video ads also work without these facts.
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
        // Give up if the ad still hasn't opened. If it opens later, the player gets the reward all the same.
        if (!pause_) GiveUp("it didn't start within a minute");
    });
    Waiting().Show();
    try {
        kvoRewardedVideo::show(place_);
    } catch (const NativeError& error) { OnFailed(error.what()); }
}
void AdPlayer::OnOpened(const std::string&) {
    if (!pause_) pause_ = std::make_shared<PauseForAd>();
}
void AdPlayer::OnRewarded(const std::string&) {
    is_rewarded_ = true;
    if (!is_closed_) return;
    StopWaiting();
    on_rewarded_.Once();
}
void AdPlayer::OnClosed(const std::string&) {
    pause_.reset();
    if (std::exchange(is_closed_, true)) return;
    if (const auto limits = Saved<AdSaveComponent>()) limits->Consume(place_);
    on_closed_.Once();
    is_rewarded_ ? OnRewarded("") : StartTimeout();
}
void AdPlayer::OnFailed(const std::string& why) {
    if (!is_closed_) on_rewarded_ = {};
    GiveUp(why);
}
void AdPlayer::GiveUp(const std::string& why) {
    pause_.reset();
    if (std::exchange(is_closed_, true)) return;
    StopWaiting();
    LogBook::Warning("The video ad wasn't shown: " + why);
    on_closed_.Once();
    TellWhyNot(ReasonOf(why));
}
