// What the workshop holds, as it is kept: also after its event, until what it still makes is done.
#pragma once
#include "profile/saved_part.h"

struct EventGameWorkshopSaveComponent : SavedPart<EventGameWorkshopSaveComponent> {
    int State = 0, TimeIsStart = 0;
    std::int64_t Time = 0;  // since when it brews
    std::string Pieces;     // "1000003,2;1000004,1;": types, and how many of each were put in
    std::string Def;       // "5500001,4,1200,90,1000003,3,": result, index, seconds, lamplight, then what else it takes
    std::string Treasure;  // "2,1,0,"
    void Describe(Members& m) override;
    void Collect() override;
};
