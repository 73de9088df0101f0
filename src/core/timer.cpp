#include "core/timer.h"
#include <algorithm>
#include "core/system_processor.h"
#include "engine/scene/tween.h"

namespace {
constexpr double kCorrectionSeconds = 1.5;
}

int TimerComponent::PassedSeconds() const {
    const std::int64_t passed = (Now() - StartTime).WholeSeconds();
    return static_cast<int>(
        std::clamp<std::int64_t>(passed, std::numeric_limits<int>::min() + 1, std::numeric_limits<int>::max()));
}

void TimerComponent::Set(DateTime start, bool paused) {
    Tween::Kill(this);  // Stops an Add() that is still changing CompleteTime.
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
void TimerComponent::Init(std::int64_t saved) { Set(DateTimeExtension::SavedStart(saved, UseUTC), true); }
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
    if (!IsOver()) return;  // Check again: the callbacks may have stopped or restarted the timer.
    while (const auto earlier = EndedEarlier()) earlier->Execute();
    if (!IsOver()) return;
    IsStarted = false;
    OnComplete();
}
Handle<TimerComponent> TimerComponent::EndedEarlier() const {
    if (!IsOver()) return nullptr;
    const auto end = [](const TimerComponent& timer) {
        return timer.UseUTC ? timer.GetCompleteTime() : ToUtc(timer.GetCompleteTime());
    };
    Handle<TimerComponent> first;
    DateTime earliest = end(*this);
    for (const auto& timer : ECSService::SystemProcessor().GetSystems<TimerComponent>())
        if (timer->IsOver() && end(*timer) < earliest) {
            first = timer;
            earliest = end(*timer);
        }
    return first;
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

void TimerComponent::OnRegisterEntity(ECSEntity&) { CompleteTime = StartTime + TimeSpan::Of(Delay); }
void TimerComponent::OnUnRegisterEntity(ECSEntity&) {
    Tween::Kill(this);
    for (auto* signal : {&OnStart, &OnExecute, &OnTimeChanged, &OnComplete, &OnStop}) signal->Clear();
}
