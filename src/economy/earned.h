// Rewards between their booking and their landing: the player's already, but not counted in the purse that she sees.
#pragma once
#include "core/board_position.h"
#include "economy/purse.h"
#include "engine/base/geometry.h"

class Flight;

class Earned {  // all rewards of one grant
public:
    explicit Earned(std::vector<CurrencyPair> currencies) : flying_(std::move(currencies)) {}
    Earned(const Earned&) = delete;
    ~Earned() { Show({}, {}); }
    // From a point of the screen to the panels; `done` comes once, when all have landed, or at once where nothing
    // flies.
    void Fly(Vec2 screen, Later<> done = {});
    // Over a cell of the board, one after the other.
    void Rise(BoardPosition cell, double delay = 0, Later<> done = {});

private:
    void Show(const std::function<void(std::shared_ptr<Flight>, int index)>& show, Later<> done);
    std::vector<CurrencyPair> flying_;
};

// One currency on its way to its panel. Each part that lands is counted there; letting go of it lands the rest.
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

// Who shows rewards: the upper rooms. As long as nobody does, they land at once.
class IFlights : public Object {
public:
    virtual void Fly(Vec2 screen, std::shared_ptr<Flight> flight, double delay) = 0;
    virtual void Rise(BoardPosition cell, std::shared_ptr<Flight> flight, double delay) = 0;
    // A picture by itself, to the panel of that name. `landed` comes at once where nothing flies.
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
