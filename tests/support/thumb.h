// Fingers on the screen as the system tells of them: by its own events, in parts of the screen, with the time that each
// came at. Several may be down at once; Touch numbers them from 0 as they come.
#pragma once
#include <SDL_events.h>
#include "engine/base/clock.h"
#include "engine/draw/drawing.h"
#include "engine/ui/touch.h"

struct Thumb {
    static inline double ahead = 0;  // seconds that the system's clock is ahead of the game's, as in a long frame

    static void Down(int finger, Vec2 pixel) { Tell(SDL_FINGERDOWN, finger, pixel); }
    static void Move(int finger, Vec2 pixel) { Tell(SDL_FINGERMOTION, finger, pixel); }
    static void Up(int finger, Vec2 pixel) { Tell(SDL_FINGERUP, finger, pixel); }
    static void Up(int finger) {  // where it is, if it is down at all
        if (const auto* down = Touch::Find(finger)) Up(finger, down->at);
    }
    // Off the screen, rolling a little as thumbs do, each time another way.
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
        event.tfinger.fingerId = 70 + finger;  // the system's own number, which may be any
        event.tfinger.x = pixel.x / Drawing::screen.x;
        event.tfinger.y = 1 - pixel.y / Drawing::screen.y;
        Touch::Hear(event);
    }
};
