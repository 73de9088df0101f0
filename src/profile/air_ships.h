// What the profile keeps of an island's air ships, which carry pieces that found no ground when they were earned, and
// of its fireflies.
#pragma once
#include "engine/base/geometry.h"
#include "profile/saved_part.h"

struct AirShipSaveItem {
    Vec2 Position;                  // on the board
    OrderedMap<int, int> Payload;   // how many of each type of piece
    std::string Serialize() const;  // "12.5,-3.25;11,2,12,1"
    bool Deserialize(std::string_view text);
};

struct AirShipSaveComponent : SavedPart<AirShipSaveComponent> {
    std::vector<AirShipSaveItem> Items;
    void Keep(int piece, int amount);  // while no board stands: the last ship waits with them

    // How the fireflies of the island rest.
    std::int64_t FireflySleepTime = 0, FireflyTapTime = 0;
    int FireflyDelay = 0, FireflyTapIndex = 0;
    bool FireflyMatchIgnore = false;
    std::vector<std::string> Firefly;

    void Describe(Members& m) override;
};
