// Moment: a named situation in the game or in a test scene, for screenshots with `./test --picture NAME FILE`. Define a
// moment in tests/pictures, in the file for that part of the game:
//
//     const Moment merged("merged-five", [] { Play("five"); Moment::Frames(20); });
//
// Names must be unique, or the program ends when it starts. The device's clock is stopped and moves on only by
// Frames().
#pragma once
#include <functional>
#include <string>
#include <string_view>

class Moment {
public:
    Moment(std::string name, std::function<void()> show);
    static bool Show(std::string_view name);  // Shows the moment with this name. Returns false if the name is unknown.
    static std::string Names(std::string_view like = "");      // All names that contain `like`, separated by commas.
    static void Frames(int count, double seconds = 1.0 / 60);  // Runs frames without drawing them.
};
