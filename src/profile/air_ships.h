// The saved air ships and fireflies of an island. Air ships keep pieces that the player got when there was no room on
// the board.
#pragma once
#include "engine/base/geometry.h"
#include "profile/saved_part.h"

struct AirShipSaveItem {
    Vec2 Position;                  // In world units. (0, 0): the ship appears wherever there is room.
    OrderedMap<int, int> Payload;   // Number of pieces of each type.
    std::string Serialize() const;  // For example "12.5,-3.25;11,2,12,1".
    bool Deserialize(std::string_view text);
};

struct AirShipSaveComponent : SavedPart<AirShipSaveComponent> {
    std::vector<AirShipSaveItem> Items;
    // Adds pieces to the last saved ship. Call only while no board is loaded: a loaded board replaces `Items` with its
    // own ships.
    void Keep(int piece, int amount);

    // The state of the island's fireflies, written and read by FireflyLogicComponent (world/sky/fireflies.h).
    std::int64_t FireflySleepTime = 0, FireflyTapTime = 0;
    int FireflyDelay = 0, FireflyTapIndex = 0;
    bool FireflyMatchIgnore = false;
    std::vector<std::string> Firefly;

    void Describe(Members& m) override;
};
