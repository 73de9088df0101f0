// Fireflies. Waves of them fly over the island from the upper left to the lower right. A tap on a firefly gives the
// player a piece, a currency of an event, or a choice of gifts for a video ad. Some fireflies of events rest at one
// place until they are tapped; these are saved with the island.
//
// Waves come once the player has reached the level `StartLevelFirefly` and completed Lesson::Market. Each merge
// restarts the wait for the next wave. If the player has tapped a firefly of the last wave, the next one comes after a
// fixed time instead, see `TapDelay`. While a window is open, everything stops. Lock Locker() to stop new waves and all
// touches.
#pragma once
#include "board/lockers.h"
#include "core/event_games.h"
#include "core/game_data.h"
#include "core/item_weight.h"
#include "core/timer.h"
#include "economy/currency_helper.h"
#include "engine/base/holds.h"
#include "render/board_hand.h"
#include "views/view_type.h"

class BoardLogicComponent;
class FireflyView;

struct FireflyDef {
    std::string Uid;
    // Number of fireflies in a wave: with pieces, of an event, and with gifts for a video ad.
    AmountRange AmountProduction, AmountEvent, AmountAd;
    AmountRange DelaySpawn;  // In seconds: from the end of one wave to the start of the next.
    // If the player doesn't touch the board for so many seconds, earlier taps on fireflies are forgotten: the next wave
    // comes after `DelaySpawn` again.
    int SleepDelay = 0;
    // Seconds to the next wave if the player has tapped a firefly: `TapDelay` the first time, twice as long the second
    // time, and so on, up to `TapDelayLimit` times as long.
    int TapDelay = 0, TapDelayLimit = 1;
    CurrencyPair Reward;  // Each firefly of an event gives this reward. Not used for "Normal".
    void Describe(Members& m);
};

class FireflyDataManager : public Component<FireflyDataManager, DataManager> {
public:
    void Reload() override;
    // `uid`: "Normal" for the usual fireflies, or the WindowKey of an event. Null if not in the table.
    const FireflyDef* Get(std::string_view uid) const;

private:
    std::vector<FireflyDef> defs_;
};

// The changes that running events make to fireflies. A component of the board logic, added by the first event that
// changes fireflies.
class FireflyModifier : public Component<FireflyModifier> {
public:
    // Fireflies that an event adds to each wave.
    struct Flock {
        EventGameType Event;
        ViewType View;
        CurrencyPair Reward;
        AmountRange Amount;
    };
    // If set, these replace the usual amounts of fireflies with pieces and with gifts for a video ad.
    std::optional<AmountRange> Common, Ad;
    // Pieces that common fireflies bring instead of the usual ones, as soon as the player has had them on this island.
    std::vector<int> Pieces;
    void Add(Flock flock) {  // No effect if the event has a flock already.
        if (!Holds(flocks_, flock.Event, &Flock::Event)) flocks_.push_back(std::move(flock));
    }
    void Remove(EventGameType event) {
        std::erase_if(flocks_, [event](auto& flock) { return flock.Event == event; });
    }
    const std::vector<Flock>& Flocks() const { return flocks_; }

private:
    std::vector<Flock> flocks_;
};

class FireflyLogicComponent : public Component<FireflyLogicComponent, ECSEntity>,
                              public IECSSystem,
                              public ILockerComponent,
                              public ITouchableBoardObjectLogic {
public:
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }

    bool IsExecuteable() const override;  // True if the next wave is due.
    void Execute() override;
    void SendWave();

    // Adds a firefly that rests at the point `at` until the player taps it. If another firefly rests at this point, the
    // two are moved apart. `delay`: seconds until the new firefly appears.
    Handle<FireflyView> CreateStatic(Vec2 at, const CurrencyPair& reward, ViewType view = ViewType::FireflyEvent,
                                     double delay = 0);
    const std::vector<Handle<FireflyView>>& Flying() const { return flying_; }
    const std::vector<Handle<FireflyView>>& Resting() const { return resting_; }

    void CollectOfEvents(Later<> done);  // Call when an event ends: grants the rewards of all fireflies of events.
    // Removes the fireflies with this currency from the save of the main island, and returns the total amount of the
    // currency. For events that end while the player is on another island.
    static int TakeFromMainIsland(std::string_view currency);

    bool Check(BoardElementView& view) const override;
    bool IsDraggable() const override { return true; }
    bool LeavesDragsToPieces() const override { return true; }
    void OnDragStart(BoardElementView& view) override;
    void OnDragEnd(BoardElementView& view) override;
    bool OnClick(BoardElementView& view) override;

    // Called by FireflyView.
    void Forget(const FireflyView& view);  // Removes a firefly that is used up or gone.
    Vec2 EndOfFlight(Vec2 from, Vec2 through) const;
    int GetPiece() const;  // Chooses the piece that a common firefly gives.

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void Restore();
    void Keep() const;  // Writes the state to the island's save.
    // Starts a new wait for the next wave. No effect if the player has tapped a firefly of this wave.
    void RestartWait();
    void Wake();  // Restarts the time of `SleepDelay`. Call when the player touches the board.
    void OnWindows();
    bool IsLocked() const { return covered_ || Locker()->IsLocked(); }
    void Create(ViewType view, int amount, std::string_view kind, std::vector<Vec2>& slots,
                const CurrencyPair& reward = {});
    void PointAtOne() const;  // Shows an arrow on one firefly if the player is new to them.
    std::vector<Vec2> Slots() const;
    const FireflyDef& Normal() const;

    Handle<BoardLogicComponent> context_;
    std::vector<Handle<FireflyView>> flying_, resting_;
    Handle<TimerComponent> sleep_;
    DateTime wait_start_, covered_since_;  // When the wait for the next wave began; when a window opened.
    double last_wave_time_ = 0;            // Clock::RealNow() at the last wave, for analytics.
    int delay_ = 1, delay_factor_ = 1;     // Seconds to the next wave; factor for the next TapDelay.
    bool tapped_ = false;                  // True if the player has tapped a firefly of this wave.
    bool covered_ = true;
};
