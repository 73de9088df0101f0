// The application: opens the window, receives the system's events and runs frames until Quit(). Without a display it
// draws offscreen. On phones, OnPause and OnQuit are raised inside the system's callback: the process may be suspended
// or ended as soon as their listeners return.
#pragma once
#include <filesystem>
#include <string>
#include "engine/base/geometry.h"
#include "engine/base/signal.h"

struct Application {
    struct Options {
        std::string title;
        int width = 1280, height = 720;  // Wanted size of the window; the system may choose another one.
        std::filesystem::path pictures;  // Folder with pictures.tsv and pictures.lz4.
    };
    static bool Open(const Options& options);  // Returns false on failure; the log has the reason.
    static void Run();                         // Runs frames until Quit(), at most 60 per second.
    // Speeds up loading for `seconds`: frames follow each other without waiting, and few are drawn. 0: back to normal.
    static void Hurry(double seconds);
    static void Frame(double real_seconds);             // Runs one frame that counts as `real_seconds` long.
    static void Skip(int frames, double real_seconds);  // Runs frames without drawing them.
    static void Close();                                // Call after Scene::Clear(): scene objects use the window.
    static void Quit();

    static Vec2 Size();  // Of the window's content, in pixels.
    struct Display {
        int width = 0, height = 0, rate = 0;  // In pixels; `rate` in Hz.
        float dots_per_inch = 200;
    };
    static Display GetDisplay();  // The display that shows the window.
    static bool Offscreen();
    // Saves the last frame. Returns an error message, or "" on success.
    static std::string SavePicture(const std::filesystem::path& png);

    static Signal<bool> OnPause;  // True: the player has left the game. False: the player is back.
    // For listeners of OnPause(true): how many seconds ago the player left. Usually 0. If the computer has slept, this
    // is the length of the sleep, since OnPause(true) is raised only after the computer has woken up.
    static inline double slept = 0;
    static Signal<bool> OnFocus;
    static Later<> OnClose;  // Called when the player closes the window. Default: Quit().
    static Signal<> OnQuit;
    static Signal<> OnBack;  // Raised when the back key or Escape is released.
    // Name of the pressed key, such as "F1". Not raised for keys that a text field uses.
    static Signal<const std::string&> OnKey;
};
