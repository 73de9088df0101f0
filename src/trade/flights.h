// Animations of rewards: icons fly to the panel of their currency, and amounts rise above the board.
#pragma once
#include "economy/currency_helper.h"
#include "engine/ui/box.h"

// Marks a panel or button as the target for icons of a currency. The icons land in the middle, or on the child `at`:
//     {"FlightTarget": {"currency": "Coins", "at": "icon"}}
// The target is shown in front of all windows while icons fly to it. The optional child `swells` grows for a moment
// when an icon lands. Use `swells` for buttons, because they show no amount that changes.
class FlightTarget : public Behaviour {
public:
    static void Describe(Fields<FlightTarget>& f) {
        f.Field("currency", &FlightTarget::currency_).Field("at", &FlightTarget::at_);
        f.Field("swells", &FlightTarget::swells_);
    }
    // Null if no panel or button for this currency is visible.
    static Handle<FlightTarget> Of(std::string_view currency);
    Vec2 OnScreen() const;

    // Call ExpectIcon() when an icon starts to fly to this target, and Land() when the icon arrives.
    void ExpectIcon();
    void Land();
    Signal<> OnLanded;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::string currency_;
    Handle<Box> at_, swells_;
    int awaited_ = 0;
};

// Returns a point of the box in screen pixels, from which rewards can fly. `part`: fractions of the box's size.
Vec2 ScreenPoint(const Box& box, Vec2 part = {0.5F, 0.5F});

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
    Handle<SceneObject> canvas_;  // Contains the flying icons. In front of all windows.
    // Draws the panels to which icons fly, right behind the canvas.
    Handle<SceneObject> panel_camera_;
    int in_the_air_ = 0;
};
