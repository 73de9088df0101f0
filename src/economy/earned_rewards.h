// Shows rewards that the player has just received. The balances have changed already, but panels show the new ones only
// when the reward's icons arrive there.
#pragma once
#include "core/board_position.h"
#include "economy/purse.h"
#include "engine/base/geometry.h"

class Flight;

// The currencies of one CurrencyHelper::Grant(). If neither Fly() nor Rise() is called, the destructor updates the
// panels without an animation.
class EarnedRewards {
public:
    explicit EarnedRewards(std::vector<CurrencyPair> currencies) : unshown_(std::move(currencies)) {}
    EarnedRewards(const EarnedRewards&) = delete;
    ~EarnedRewards() { Show({}, {}); }
    // Icons fly from a point of the screen to the panels. `done` is called once, when all have arrived, or at once if
    // nothing flies.
    void Fly(Vec2 screen, Later<> done = {});
    // The amounts rise above a cell of the board, one after another. `delay`: in seconds.
    void Rise(BoardPosition cell, double delay = 0, Later<> done = {});

private:
    void Show(const std::function<void(std::shared_ptr<Flight>, int index)>& show, Later<> done);
    std::vector<CurrencyPair> unshown_;
};

// One reward whose icons fly to a panel. Land() adds a part of the amount to the shown balance, the destructor adds the
// rest.
class Flight {
public:
    Flight(Handle<Purse> purse, CurrencyPair reward, std::shared_ptr<void> done)
        : purse_(purse), reward_(std::move(reward)), left_(reward_.Amount), done_(std::move(done)) {}
    Flight(const Flight&) = delete;
    ~Flight() { Land(left_); }
    const CurrencyPair& Reward() const { return reward_; }
    void Land(int amount);

private:
    Handle<Purse> purse_;
    CurrencyPair reward_;
    int left_;
    std::shared_ptr<void> done_;
};

// The animations of rewards, implemented by trade/flights.h. Without this service, panels show the new balances at
// once.
class IFlights : public Object {
public:
    virtual void Fly(Vec2 screen, std::shared_ptr<Flight> flight, double delay) = 0;
    virtual void Rise(BoardPosition cell, std::shared_ptr<Flight> flight, double delay) = 0;
    // Flies only a picture, without a reward, to the panel of the currency `panel`. Calls `landed` when the picture
    // arrives, or at once if nothing flies.
    virtual void FlyPicture(const std::string& /*picture*/, Vec2 /*screen*/, std::string_view /*panel*/,
                            Later<> landed = {}) {
        landed();
    }
};
class FlightsService : public QvService<IFlights> {
public:
    static void FlyPicture(const std::string& picture, Vec2 screen, std::string_view panel, Later<> landed = {}) {
        if (const auto flights = Current()) flights->FlyPicture(picture, screen, panel, std::move(landed));
        else landed();
    }
};
