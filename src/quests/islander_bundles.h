// Names of the asset bundles with pictures of islanders: of all who are awake, and of the next ones to wake.
#pragma once
#include <string>
#include <vector>

struct IslanderBundles {
    static constexpr auto kGroup = "Characters";
    // The window that shows an islander who has just woken. When it closes, other bundles are needed than before.
    static constexpr auto kChangeAfter = "CharacterUnlockedWindow";

    static std::vector<std::string> Blocking() { return Of(1); }  // The game waits for these when it starts.
    static std::vector<std::string> Next() { return Of(2); }      // Downloaded while the player plays.

private:
    static std::vector<std::string> Of(int asleep);  // `asleep`: how many sleeping islanders to include.
};
