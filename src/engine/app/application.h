// The application: its window, the system's events, and frames until it quits. Without a display it draws offscreen.
// Pausing and quitting arrive inside the system's own call: what listens has done its work before the process is frozen
// or ended.
#pragma once
#include <filesystem>
#include <string>
#include "engine/base/geometry.h"
#include "engine/base/signal.h"

struct Application {
    struct Options {
        std::string title;
        int width = 1280, height = 720;  // of the window, where the system lets us choose and the screen has room
        std::filesystem::path pictures;  // the folder of its picture book
    };
    static bool Open(const Options& options);  // false: nothing can be drawn; the log says why
    static void Run();                         // frames, 60 a second at most, until Quit
    // So long frames follow each other without a rest, and few are drawn; 0: no longer.
    static void Hurry(double seconds);
    static void Frame(double real_seconds);             // one, by hand
    static void Skip(int frames, double real_seconds);  // the same, undrawn
    static void Close();                                // once the scene is cleared
    static void Quit();

    static Vec2 Size();  // of the screen, in pixels
    struct Display {
        int width = 0, height = 0, rate = 0;  // pixels; pictures a second
        float dots_per_inch = 200;
    };
    static Display GetDisplay();  // the one that the window stands on
    static bool Offscreen();
    static std::string SavePicture(const std::filesystem::path& png);  // the last frame; answers what went wrong, or ""

    static Signal<bool> OnPause;  // true: the player left; false: is back
    // She left so many seconds before OnPause says it: a computer tells of its sleep once it is awake.
    static inline double slept = 0;
    static Signal<bool> OnFocus;
    static Later<> OnClose;  // the player closes the window; none: Quit()
    static Signal<> OnQuit;
    static Signal<> OnBack;                   // the back key, or Escape, on its release
    static Signal<const std::string&> OnKey;  // any that is pressed, by its name, as "F1"; unless a field takes it
};
