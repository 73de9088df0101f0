// Moments: named sights of the game and of test scenes, for ./test --picture. One line each, beside what it shows:
//
//     static const Moment merged("merged-five", [] { Play("five"); Moment::Frames(20); });
//
// Two of one name end the program at its start. The device's clock is held, and moves on with Frames.
#pragma once
#include <functional>
#include <string>
#include <string_view>

class Moment {
public:
    Moment(std::string name, std::function<void()> show);
    static bool Show(std::string_view name);                   // false: there is none of that name
    static std::string Names(std::string_view like = "");      // those that hold this text
    static void Frames(int count, double seconds = 1.0 / 60);  // let so much time pass; drawn is what comes after
};
