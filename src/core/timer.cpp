#include "core/timer.h"
#include <algorithm>
#include <cmath>
#include "core/audio_service.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "engine/scene/tween.h"
#include "publisher/analytics.h"

namespace {
constexpr double kCorrectionSeconds = 1.5;
}

int TimerComponent::PassedSeconds() const {
    const std::int64_t passed = (Now() - StartTime).WholeSeconds();
    return static_cast<int>(
        std::clamp<std::int64_t>(passed, std::numeric_limits<int>::min() + 1, std::numeric_limits<int>::max()));
}

void TimerComponent::Set(DateTime start, bool paused) {
    Tween::Kill(this);  // a correction of the last round
    StartTime = start;
    CompleteTime = start + TimeSpan::Of(Delay);
    IsStarted = true;
    IsPaused = paused;
}
void TimerComponent::Start() { Start(Now()); }
void TimerComponent::Start(DateTime start) {
    Set(start, false);
    OnStart();
}
void TimerComponent::Init() { Set(Now(), true); }
void TimerComponent::Init(std::int64_t unix_seconds) { Set(DateTimeExtension::UnixTimeToDateTime(unix_seconds), true); }
void TimerComponent::Reset() { Set(Now(), false); }
void TimerComponent::Stop() {
    IsStarted = false;
    OnStop();
}
void TimerComponent::Complete() {
    Stop();
    OnComplete();
}
void TimerComponent::ForceUpdateDelay(int delay) {
    Delay = delay;
    CompleteTime = StartTime + TimeSpan::Of(delay);
}

void TimerComponent::Execute() {
    OnExecute();
    const int passed = PassedSeconds();
    if (passed != last_processed_second_) {
        last_processed_second_ = passed;
        OnTimeChanged();
    }
    if (!IsExecuteable() || PassedSeconds() < Delay) return;  // a listener may have ended it, or begun it anew
    IsStarted = false;
    OnComplete();
}

void TimerComponent::Add(int seconds, float wait) {
    if (Delay == 0 || !IsStarted) return;
    IsPaused = true;
    StartTime = StartTime + TimeSpan::Of(seconds);
    Tween(this)
        .Wait(std::max(0.f, wait))
        .Call([this] { OnAttention(); })
        .Append(::Count(seconds, 0, kCorrectionSeconds,
                        [this](int missing) {
                            CompleteTime = StartTime + TimeSpan::Of(Delay - missing);
                            OnTimeChanged();
                        }))
        .OnComplete([this] { IsPaused = false; });
}
void TimerComponent::Subtract(int seconds, float wait) { Add(-std::min(Delay, seconds), wait); }

bool TimerComponent::IsComplete() const { return CompleteTime != StartTime && CompleteTime <= Now(); }
float TimerComponent::GetProgress() const { return static_cast<float>(PassedSeconds()) / static_cast<float>(Delay); }

bool TimerComponent::IsFree() const {
    const auto constants = GameData<ConstantsDataManager>();
    return PassedSeconds() <= Delay && (CompleteTime - Now()).Seconds() <= (constants ? constants->FreeTimeLimit : 0);
}

int TimerComponent::CalcCoefficient(int minutes) {
    const auto constants = GameData<ConstantsDataManager>();
    if (!constants || minutes <= 0) return 0;
    // An hour and a day have their prices; between them the price is a power of the time.
    const bool hours = minutes <= 60;
    const double base = hours ? constants->HourBasePrice : constants->DayBasePrice;
    const double price = std::nearbyint(std::pow(minutes, std::log(base) / std::log(hours ? 60 : 1440)));
    return static_cast<int>(std::min<double>(price, std::numeric_limits<int>::max()));
}
CurrencyPair TimerComponent::GetPrice() const {
    const double minutes = std::ceil((CompleteTime - Now()).Seconds() / 60);
    const int whole = static_cast<int>(std::clamp<double>(minutes, 0, std::numeric_limits<int>::max()));
    CurrencyPair price{PriceCurrency, std::max(1, CalcCoefficient(whole))};
    if (const auto modifier = TimerModifierService::Current()) modifier->PriceUpdate(price);
    return price;
}

void TimerComponent::FastComplete(std::string_view location, std::string_view reason) {
    if (!IsStarted) return;
    if (IsFree()) {
        PlaySound(SoundId::TimeBoost);
        return Complete();
    }
    const CurrencyPair price = GetPrice();
    const auto pay = [this, price, location = std::string(location), reason = std::string(reason)] {
        Purchase(price, location, reason);
    };
    if (price.Currency != "Coins" || CurrencyHelper::IsCanPurchase(price, true, {this, pay})) pay();
}
void TimerComponent::Purchase(const CurrencyPair& price, std::string_view location, std::string_view reason) {
    if (!IsStarted) return;  // the time ran out while the player was in the shop
    if (!CurrencyHelper::Purchase("Timer", 1, price)) return;
    PlaySound(SoundId::TimeBoost);
    if (const auto analytics = AnalyticsService::Current()) analytics->SendPurchase(location, reason, {price}, {});
    Complete();
}

void TimerComponent::OnRegisterEntity(ECSEntity&) { CompleteTime = StartTime + TimeSpan::Of(Delay); }
void TimerComponent::OnUnRegisterEntity(ECSEntity&) {
    Tween::Kill(this);
    for (auto* signal : {&OnStart, &OnExecute, &OnTimeChanged, &OnComplete, &OnStop}) signal->Clear();
}
