// TimerComponent: the timer for everything that takes time in the game. Counts game time from StartTime until `Delay`
// seconds have passed, also while the game is closed.
//
// Runs once per frame while it is registered, started and not paused. If several timers have ended since the last
// frame, for example while the game was closed, they complete in the order in which they ended.
//
// An entity has one timer, or several in a collection (AddToCollection), never both.
#pragma once
#include <limits>
#include "core/entity.h"
#include "core/game_time.h"

class ITimerComponent {  // The part of a timer that notifications use.
public:
    virtual ~ITimerComponent() = default;
    virtual DateTime GetStartTime() const = 0;
    virtual DateTime GetCompleteTime() const = 0;
    virtual bool IsTicking() const = 0;
    virtual bool IsUtc() const = 0;
};

class TimerComponent : public Component<TimerComponent>, public IECSSystem, public ITimerComponent {
public:
    int Delay = 0;  // In seconds.
    Signal<> OnStart, OnExecute, OnTimeChanged, OnComplete, OnStop;
    Signal<> OnAttention;  // Raised by Add() and Subtract(): views highlight the time.
    bool UseUTC = true;    // False: the device's local time.
    bool IsStarted = false;
    bool IsPaused = false;
    bool IsCanceled = false;  // True if the player may cancel the work. The timer itself ignores this.
    std::string Tag;

    DateTime StartTime, CompleteTime;

    void Start();
    void Start(DateTime start);
    void Start(std::int64_t saved) { Start(DateTimeExtension::SavedStart(saved, UseUTC)); }  // In Unix seconds.
    // Starts the timer paused, and without raising OnStart. Set IsPaused to false to let it run.
    void Init();
    void Init(std::int64_t saved);
    void Reset();  // Starts again from now, without raising OnStart.
    void Stop();
    // Ends the timer early: raises OnStop, then OnComplete. A timer that ends by itself raises only OnComplete.
    void Complete();
    void ForceUpdateDelay(int delay);

    // Lengthens or shortens the remaining time. StartTime changes at once; CompleteTime follows gradually after `wait`
    // seconds, so that the player sees the change. The timer is paused meanwhile.
    void Add(int seconds, float wait = 0);
    void Subtract(int seconds, float wait = 0);

    bool IsComplete() const;
    float GetProgress() const;  // Fraction of the delay that has passed. May be above 1.
    int PassedSeconds() const;
    double SecondsLeft() const { return (CompleteTime - Now()).Seconds(); }
    std::int64_t StartTimeLong() const { return DateTimeExtension::ConvertToUnixTime(StartTime); }

    // The player pays this currency to complete the timer early, see economy/timer_price.h.
    std::string PriceCurrency = "Crystals";

    bool IsExecuteable() const override { return IsStarted && !IsPaused; }
    void Execute() override;
    void OnRegisterEntity(ECSEntity& entity) override;
    void OnUnRegisterEntity(ECSEntity& entity) override;

    DateTime GetStartTime() const override { return StartTime; }
    // Correct at once after Add() and Subtract(), unlike CompleteTime.
    DateTime GetCompleteTime() const override { return StartTime + TimeSpan::Of(Delay); }
    // Also true while the timer is paused, because a pause ends when the game is closed.
    bool IsTicking() const override { return IsStarted; }
    bool IsUtc() const override { return UseUTC; }

private:
    DateTime Now() const { return DateTimeExtension::GetCurrentTime(UseUTC); }
    void Set(DateTime start, bool paused);
    bool IsOver() const { return IsExecuteable() && PassedSeconds() >= Delay; }
    // The timer that ended first. Null if no timer ended before this one.
    Handle<TimerComponent> EndedEarlier() const;
    int last_processed_second_ = std::numeric_limits<int>::min();
};

// A timer whose end is always the current time. Used for notifications that come a fixed time after the player has left
// the game.
class NowTimer : public ITimerComponent, public Object {
public:
    DateTime GetStartTime() const override { return DateTime::Min(); }
    DateTime GetCompleteTime() const override { return DateTimeExtension::GetCurrentTime(); }
    bool IsTicking() const override { return true; }
    bool IsUtc() const override { return true; }
};
