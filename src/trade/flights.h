// What the player sees of rewards: icons that fly to the panel of their currency, and amounts that rise over the board.
#pragma once
#include "economy/currency_helper.h"
#include "engine/ui/box.h"

// Stands on what shows a currency; what is earned of it lands there, in the middle or on a part:
//     {"FlightTarget": {"currency": "Coins", "at": "icon"}}
// As long as something is on its way it stands in front of all windows. What has no number that counts may swell.
class FlightTarget : public Behaviour {
public:
    static void Describe(Fields<FlightTarget>& f) {
        f.Field("currency", &FlightTarget::currency_).Field("at", &FlightTarget::at_);
        f.Field("swells", &FlightTarget::swells_);
    }
    static Handle<FlightTarget> Of(std::string_view currency);  // none while nothing shows it
    Vec2 OnScreen() const;

    void Await();
    void Land();  // once for each Await
    Signal<> OnLanded;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::string currency_;
    Handle<Box> at_, swells_;
    int awaited_ = 0;
};

Vec2 ScreenPoint(const Box& box, Vec2 part = {0.5F, 0.5F});  // where rewards of a window fly from

class Flights : public IFlights {
public:
    Flights();
    ~Flights() override;
    void Fly(Vec2 screen, std::shared_ptr<Flight> flight, double delay) override;
    void Rise(BoardPosition cell, std::shared_ptr<Flight> flight, double delay) override;
    bool IsAnythingInTheAir() const { return in_the_air_ > 0; }
    void FlyPicture(const std::string& picture, Vec2 screen, std::string_view panel, Later<> landed = {}) override;

private:
    void Launch(Vec2 from, const std::shared_ptr<Flight>& flight);
    bool Send(const std::string& picture, Vec2 from, FlightTarget& to, int place, std::function<void()> landed);
    Handle<FlightTarget> TargetOf(const Flight& flight) const;
    Handle<SceneObject> sky_;     // a canvas before all windows
    Handle<SceneObject> panels_;  // the camera that sees where things land, right behind it
    int in_the_air_ = 0;
};
