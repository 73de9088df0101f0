// Simulates fingers on the screen, by the same events that the system sends. Several fingers may be down at once.
// `finger` is the number that Touch gives to the finger: the lowest one that is free.
#pragma once
#include <SDL_events.h>
#include "engine/base/clock.h"
#include "engine/draw/drawing.h"
#include "engine/ui/touch.h"

struct Thumb {
    // How many seconds the times of the events are ahead of the game's clock. Above 0 to simulate a long frame.
    static inline double ahead = 0;

    static void Down(int finger, Vec2 pixel) { Tell(SDL_FINGERDOWN, finger, pixel); }
    static void Move(int finger, Vec2 pixel) { Tell(SDL_FINGERMOTION, finger, pixel); }
    static void Up(int finger, Vec2 pixel) { Tell(SDL_FINGERUP, finger, pixel); }
    // Lifts the finger where it is. Does nothing if it isn't down.
    static void Up(int finger) {
        if (const auto* down = Touch::Find(finger)) Up(finger, down->at);
    }
    // Lifts the finger a few pixels further, since real thumbs roll a little. The direction changes each time.
    static void Roll(int finger) {
        constexpr Vec2 kWays[]{{8, 0}, {0, -8}, {-5.5F, 5.5F}, {-8, 0}, {5.5F, 5.5F}, {0, 8}};
        static std::size_t rolls = 0;
        if (const auto* down = Touch::Find(finger)) Up(finger, down->at + kWays[rolls++ % std::size(kWays)]);
    }

private:
    static void Tell(Uint32 type, int finger, Vec2 pixel) {
        SDL_Event event{};
        event.tfinger.type = type;
        event.tfinger.timestamp = static_cast<Uint32>((Clock::RealNow() + ahead) * 1000);
        event.tfinger.fingerId = 70 + finger;  // The system's ids may be any numbers.
        event.tfinger.x = pixel.x / Drawing::screen.x;
        event.tfinger.y = 1 - pixel.y / Drawing::screen.y;
        Touch::HandleEvent(event);
    }
};
