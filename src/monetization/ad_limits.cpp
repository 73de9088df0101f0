#include "monetization/ad_limits.h"
#include <fmt/format.h>
#include <algorithm>
#include "core/game_time.h"
#include "economy/ads.h"
#include "engine/system/plain_text.h"
#include "profile/base_information.h"

namespace {
const InRecords<AdSaveComponent> registered("AdSaveComponent");

struct Limit {
    int count, pause;  // `count`: views per day. `pause`: seconds to wait after each view.
};
std::optional<Limit> LimitOf(std::string_view placement) {
    const bool paid = HasPaidLately();
    if (placement == AdPlace::EnergyShop) return Limit{paid ? 3 : 6, 10'800};
    if (placement == AdPlace::FlyingReward || placement == AdPlace::SpeedUp)
        return paid ? Limit{3, 10'800} : Limit{6, 1'800};
    return {};
}
}  // namespace

bool HasPaidLately() {
    constexpr std::int64_t kLately = 90 * 86'400;
    const auto player = Saved<BaseInformationSaveComponent>();
    if (!player || !player->IsPayer) return false;
    const std::int64_t now = DateTimeExtension::GetCurrentTime().Unix();
    return player->LastIapTime == 0 || std::abs(now - player->LastIapTime) <= kLately;
}

std::string AdLimitItem::Serialize() const {
    return fmt::format("{},{},{},{}", Placement, ConsumedViews, ViewsCountResetTimestamp, CooldownEndTimestamp);
}
bool AdLimitItem::Deserialize(std::string_view text) {
    const auto parts = Split(text, ',', Empty::Drop);
    if (parts.size() < 4) return false;
    Placement = parts[0];
    const auto views = ReadInt(parts[1]);
    const auto reset = ReadLong(parts[2]), pause = ReadLong(parts[3]);
    if (!views || !reset || !pause) return false;
    ConsumedViews = *views;
    ViewsCountResetTimestamp = *reset;
    CooldownEndTimestamp = *pause;
    return true;
}

AdLimitItem& AdSaveComponent::Of(std::string_view placement) {
    const auto found = std::ranges::find(AdLimits, placement, &AdLimitItem::Placement);
    auto& item = found != AdLimits.end() ? *found : AdLimits.emplace_back(AdLimitItem{std::string(placement)});
    const auto now = DateTimeExtension::GetCurrentTime();
    const auto tomorrow = now.Midnight().Unix() + 86'400;
    if (item.ViewsCountResetTimestamp < now.Unix() || item.ViewsCountResetTimestamp > tomorrow) {
        item.ConsumedViews = 0;
        item.ViewsCountResetTimestamp = tomorrow;
    }
    return item;
}
bool AdSaveComponent::IsLimited(std::string_view placement) {
    const auto limit = LimitOf(placement);
    if (!limit) return false;
    const auto& item = Of(placement);
    const auto rest = item.CooldownEndTimestamp - DateTimeExtension::GetCurrentTime().Unix();
    // Ignore a remaining pause that is longer than the limit: it was saved under a wrong date.
    return item.ConsumedViews >= limit->count || (rest >= 0 && rest <= limit->pause);
}
void AdSaveComponent::Consume(std::string_view placement) {
    const auto limit = LimitOf(placement);
    if (!limit) return;
    auto& item = Of(placement);
    ++item.ConsumedViews;
    item.CooldownEndTimestamp = DateTimeExtension::GetCurrentTime().Unix() + limit->pause;
    MarkUnsaved();
}
