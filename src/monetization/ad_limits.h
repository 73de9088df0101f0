// How often a day, and after what pause, videos are offered in each place: less often to who paid lately.
#pragma once
#include "profile/saved_part.h"

struct AdLimitItem {  // one text: "speed_up,2,1777680000,1777640000"
    std::string Placement;
    int ConsumedViews = 0;
    std::int64_t ViewsCountResetTimestamp = 0, CooldownEndTimestamp = 0;  // Unix seconds
    std::string Serialize() const;
    bool Deserialize(std::string_view text);
};
struct AdSaveComponent : SavedPart<AdSaveComponent> {
    std::vector<AdLimitItem> AdLimits;
    void Describe(Members& m) override { m("AdLimits", AdLimits); }

    bool IsLimited(std::string_view placement);
    void Consume(std::string_view placement);  // one was closed, watched to its end or not

private:
    AdLimitItem& Of(std::string_view placement);
};
bool HasPaidLately();  // the player, in the last three months
