#include "profile/base_information.h"
#include "core/game_time.h"
#include "engine/base/clock.h"
#include "engine/system/time.h"

namespace {
const InRecords<BaseInformationSaveComponent> registered("BaseInformationSaveComponent");
// A clock in milliseconds that stands still while the device sleeps.
std::int64_t PlayedMillis() { return Micro(Clock::RealNow()) / 1000; }
}  // namespace

std::int64_t PlaytimeCalculation::PlayTime() const {
    return minutes_ + (is_paused_ ? 0 : (PlayedMillis() - since_) / 60'000);
}
void PlaytimeCalculation::Run() {
    if (std::exchange(is_paused_, false)) since_ = PlayedMillis();
}
void PlaytimeCalculation::Pause() {
    minutes_ = PlayTime();
    is_paused_ = true;
}

BaseInformationSaveComponent::BaseInformationSaveComponent() : CreationTimestamp(DeviceClock::Unix()) {}

void BaseInformationSaveComponent::AddPurchase(std::string_view storeId) {
    IsPayer = true;
    IapsList.push_back(CutStoreId(storeId));
    LastIapTime = DateTimeExtension::GetCurrentTime().Unix();
}
std::string BaseInformationSaveComponent::CutStoreId(std::string_view storeId) {
    std::string id(storeId);
    for (const std::string_view part : {"com.ostrivane.vospreygoog.", "vi.", "com.ostrivane.vospreyios."})
        for (std::size_t at = 0; (at = id.find(part, at)) != id.npos;) id.erase(at, part.size());
    return id;
}

void BaseInformationSaveComponent::Describe(Members& m) {
    m("CreationTimestamp", CreationTimestamp)("UpdateTimestamp", UpdateTimestamp)("IsCheatMode", IsCheatMode);
    m("IsPayer", IsPayer)("IapsList", IapsList)("LastIapTime", LastIapTime)("MatchesCounter", *MatchesCounter);
    m("Playtime", play_time_);
    if (m.Reading()) PlaytimeCalculation = ::PlaytimeCalculation(play_time_);
}
