// A window that makes the player wait for something outside the game: a purchase, a sign-in, a download.
//     Waiting{.ClosesOnFocus = true}.Show();   ...   Waiting::Hide();
#pragma once
#include <optional>
#include <string>

struct Waiting {
    static constexpr auto kWindow = "WaitWindow";

    std::optional<std::string> Text = {};  // Null: the default text.
    double Timeout = 0;                    // In seconds. The window closes after this time; 0: never.
    bool ClosesOnFocus = false;            // Closes when the player comes back from another app.

    // Does nothing if the window is already open. Exception: if the open window has `ClosesOnFocus` and the new one
    // doesn't, the new one replaces it, and stays open when the player comes back.
    void Show() const;
    static void Hide();
};
