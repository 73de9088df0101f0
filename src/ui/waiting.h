// Keeps the player waiting for something outside the game: a purchase, a sign-in, a download.
//     Waiting{.IsOverOnFocus = true}.Show();   ...   Waiting::Hide();
#pragma once
#include <optional>
#include <string>

struct Waiting {
    static constexpr auto kWindow = "WaitWindow";

    std::optional<std::string> Text = {};  // none: the usual one
    double Timeout = 0;                    // seconds, then it closes by itself; 0: never
    bool IsOverOnFocus = false;            // closes as the player comes back from another app

    void Show() const;  // leaves one that is there as it is, unless that would be over sooner, as she comes back
    static void Hide();
};
