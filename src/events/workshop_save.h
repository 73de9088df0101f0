// The saved state of the workshop. It stays in the profile until the last order is done, even after the event.
#pragma once
#include "profile/saved_part.h"

struct EventGameWorkshopSaveComponent : SavedPart<EventGameWorkshopSaveComponent> {
    int State = 0, TimeIsStart = 0;
    std::int64_t Time = 0;  // When the order was started, in Unix seconds.
    std::string Pieces;     // Pieces that were put in, as type and number: "1000003,2;1000004,1;".
    // The order: result, index, duration in seconds, lamplight, then type and number of each needed piece. For example
    // "5500001,4,1200,90,1000003,3,".
    std::string Def;
    std::string Treasure;  // Number of small, medium and large chests ordered so far: "2,1,0,".
    void Describe(Members& m) override;
    void Collect() override;
};
