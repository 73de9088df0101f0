// The bundles with the pictures of islanders: those whom the player knows, and whoever wakes next.
#pragma once
#include <string>
#include <vector>

struct IslanderBundles {
    static constexpr auto kGroup = "Characters";
    static constexpr auto kChangeAfter = "CharacterUnlockedWindow";  // once that has closed others are needed

    static std::vector<std::string> Blocking() { return Of(1); }  // the game can't go on without them
    static std::vector<std::string> Next() { return Of(2); }      // to be fetched meanwhile

private:
    static std::vector<std::string> Of(int asleep);  // so many of those who sleep, too
};
