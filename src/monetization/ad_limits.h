// Limits how often video ads are offered in each place: a maximum per day, and a pause after each ad. The limits are
// stricter for players who paid lately.
#pragma once
#include "profile/saved_part.h"

struct AdLimitItem {  // Saved as one text: "speed_up,2,1777680000,1777640000".
    std::string Placement;
    int ConsumedViews = 0;
    std::int64_t ViewsCountResetTimestamp = 0, CooldownEndTimestamp = 0;  // In Unix seconds.
    std::string Serialize() const;
    bool Deserialize(std::string_view text);
};
struct AdSaveComponent : SavedPart<AdSaveComponent> {
    std::vector<AdLimitItem> AdLimits;
    void Describe(Members& m) override { m("AdLimits", AdLimits); }

    bool IsLimited(std::string_view placement);
    // Counts a video ad and starts the pause after it. Call when the ad was closed, even if it wasn't watched to the
    // end.
    void Consume(std::string_view placement);

private:
    AdLimitItem& Of(std::string_view placement);
};
// True if the player's last purchase was less than 90 days ago, or if its date is unknown.
bool HasPaidLately();
