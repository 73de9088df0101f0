// TimerComponent: the one timer of the game. It counts whole seconds of game time, wherever the app was meanwhile, from
// its start until its delay has passed, and can be paused and corrected.
// It ticks once a frame while it is registered, started and not paused. Of several that are over, as after a night, the
// one that was over first ends first.
// An entity has one timer, or several in a collection (AddToCollection), never both.
#pragma once
#include <limits>
#include "core/entity.h"
#include "core/game_time.h"

class ITimerComponent {  // what notifications see of a timer
public:
    virtual ~ITimerComponent() = default;
    virtual DateTime GetStartTime() const = 0;
    virtual DateTime GetCompleteTime() const = 0;
    virtual bool IsTicking() const = 0;
    virtual bool IsUtc() const = 0;
};

class TimerComponent : public Component<TimerComponent>, public IECSSystem, public ITimerComponent {
public:
    int Delay = 0;  // seconds
    Signal<> OnStart, OnExecute, OnTimeChanged, OnComplete, OnStop;
    Signal<> OnAttention;  // its time is being corrected: views draw the eye to it
    bool UseUTC = true;    // false: the wall clock of the device's zone
    bool IsStarted = false;
    bool IsPaused = false;
    bool IsCanceled = false;  // set and read by owners: the player may cancel it
    std::string Tag;

    DateTime StartTime, CompleteTime;

    void Start();
    void Start(DateTime start);
    void Start(std::int64_t saved) { Start(DateTimeExtension::SavedStart(saved, UseUTC)); }  // unix seconds
    void Init();  // started but paused, and nobody is told; clear IsPaused to let it run
    void Init(std::int64_t saved);
    void Reset();  // from now again, without telling
    void Stop();
    void Complete();  // OnStop, then OnComplete
    void ForceUpdateDelay(int delay);

    // More or less time. The start moves at once, the end slides there after `wait` seconds; meanwhile nothing
    // completes.
    void Add(int seconds, float wait = 0);
    void Subtract(int seconds, float wait = 0);

    bool IsComplete() const;
    float GetProgress() const;  // 0 to 1 and beyond
    int PassedSeconds() const;
    double SecondsLeft() const { return (CompleteTime - Now()).Seconds(); }
    std::int64_t StartTimeLong() const { return DateTimeExtension::ConvertToUnixTime(StartTime); }

    std::string PriceCurrency = "Crystals";  // that completing it early costs, see economy/timer_price.h

    bool IsExecuteable() const override { return IsStarted && !IsPaused; }
    void Execute() override;
    void OnRegisterEntity(ECSEntity& entity) override;
    void OnUnRegisterEntity(ECSEntity& entity) override;

    DateTime GetStartTime() const override { return StartTime; }
    DateTime GetCompleteTime() const override { return StartTime + TimeSpan::Of(Delay); }  // also while it slides there
    bool IsTicking() const override { return IsStarted; }  // a pause lasts a moment, and ends with the game
    bool IsUtc() const override { return UseUTC; }

private:
    DateTime Now() const { return DateTimeExtension::GetCurrentTime(UseUTC); }
    void Set(DateTime start, bool paused);
    bool IsOver() const { return IsExecuteable() && PassedSeconds() >= Delay; }
    Handle<TimerComponent> OverBefore() const;  // the first of all that were over before it was
    int last_processed_second_ = std::numeric_limits<int>::min();
};

// For notices that count from the moment at which they are written: always over just now.
class NowTimer : public ITimerComponent, public Object {
public:
    DateTime GetStartTime() const override { return DateTime::Min(); }
    DateTime GetCompleteTime() const override { return DateTimeExtension::GetCurrentTime(); }
    bool IsTicking() const override { return true; }
    bool IsUtc() const override { return true; }
};
