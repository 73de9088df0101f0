// Fireflies drift over the island in waves, from the upper left to the lower right, and give something to whoever taps
// them: most a piece, those of events a currency, and one now and then a gift for a video. After the first wave that
// is tapped the next one comes sooner, and after each further one later. Others rest over a cell until they are tapped;
// they stand in the island's save.
//
// They come once the player has learned what the market is for and has reached their level, and wait while a window
// covers the island. Others hold them off by locking them.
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
    AmountRange AmountProduction, AmountEvent, AmountAd;  // of each kind in a wave
    AmountRange DelaySpawn;                               // seconds from one wave to the next
    int SleepDelay = 0;                                   // without a touch, after which taps no longer count
    int TapDelay = 0, TapDelayLimit = 1;                  // seconds after the first wave that was tapped; twice that
                                                          // after the second ... up to so many times
    CurrencyPair Reward;                                  // of those of an event
    void Describe(Members& m);
};

class FireflyDataManager : public Component<FireflyDataManager, DataManager> {
public:
    void Reload() override;
    const FireflyDef* Get(std::string_view uid) const;  // the island's own are "Normal"; events have their own keys

private:
    std::vector<FireflyDef> defs_;
};

// What events that run change about them. On the board logic, once an event has put it there.
class FireflyModifier : public Component<FireflyModifier> {
public:
    struct Flock {
        EventGameType Event;
        ViewType View;
        CurrencyPair Reward;
        AmountRange Amount;
    };
    std::optional<AmountRange> Common, Ad;  // in place of the usual amounts
    std::vector<int> Pieces;                // common ones bring these, as soon as they have been found on the island
    void Add(Flock flock) {                 // one for each event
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

    bool IsExecuteable() const override;  // the next wave is due
    void Execute() override;
    void SendWave();

    // One that rests there. A second one in the same place makes room: they stand side by side.
    Handle<FireflyView> CreateStatic(Vec2 at, const CurrencyPair& reward, ViewType view = ViewType::FireflyEvent,
                                     double delay = 0);
    const std::vector<Handle<FireflyView>>& Flying() const { return flying_; }
    const std::vector<Handle<FireflyView>>& Resting() const { return resting_; }

    void CollectOfEvents(Later<> done);  // an event is over: the player gets what is still there
    // What those at home hold of a currency while they aren't there to be seen. They hold it no longer.
    static int TakeKeptAtHome(std::string_view currency);

    bool Check(BoardElementView& view) const override;
    bool IsDraggable() const override { return true; }
    bool LeavesDragsToPieces() const override { return true; }
    void OnDragStart(BoardElementView& view) override;
    void OnDragEnd(BoardElementView& view) override;
    bool OnClick(BoardElementView& view) override;

    // For them.
    void Forget(const FireflyView& view);  // it has left, or is about to
    Vec2 EndOfFlight(Vec2 from, Vec2 through) const;
    int GetPiece() const;  // that the next one brings

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void Restore();
    void Keep() const;  // in the save
    void DrawDelay();
    void Wake();  // the player touches the board
    void OnWindows();
    bool IsLocked() const { return covered_ || Locker()->IsLocked(); }
    void Create(ViewType view, int amount, std::string_view kind, std::vector<Vec2>& slots,
                const CurrencyPair& reward = {});
    void PointAtOne() const;  // to who has never tapped any
    std::vector<Vec2> Slots() const;
    const FireflyDef& Normal() const;

    Handle<BoardLogicComponent> context_;
    std::vector<Handle<FireflyView>> flying_, resting_;
    Handle<TimerComponent> sleep_;
    DateTime since_, covered_since_;  // the last wave, or what counts as one; when a window came
    double pointed_since_ = 0;        // real seconds of play; for who doesn't know them yet
    int delay_ = 1, step_ = 1;        // seconds from then to the next wave; how often waves were tapped
    bool tapped_ = false;             // one of this wave
    bool covered_ = true;
};
