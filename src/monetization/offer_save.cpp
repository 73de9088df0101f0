#include "monetization/offer_save.h"
#include <algorithm>
#include "core/game_time.h"

static const InRecords<OfferSaveComponent> registered("OfferSaveComponent");

void OfferSave::Describe(Members& m) {
    std::string time = Time.Iso();
    m("Uid", Uid)("Time", time)("Data", Data);
    if (m.Reading()) Time = DateTime::Parse(time, DateTime::Zone::Utc).value_or(DateTime::Min());
}
OfferSave* OfferSaveComponent::Find(std::vector<OfferSave>& records, std::string_view uid) {
    const auto found = std::ranges::find(records, uid, &OfferSave::Uid);
    return found == records.end() ? nullptr : &*found;
}
bool OfferSaveComponent::IsOverFor(std::string_view uid, double seconds) {
    const auto* end = Find(Complete, uid);
    return end && DateTimeExtension::GetTime(end->Time).Seconds() > seconds;
}
void OfferSaveComponent::Forget(std::string_view uid, DateTime until) {
    for (auto* records : {&Active, &Buy, &Complete})
        std::erase_if(*records, [&](const OfferSave& record) { return record.Uid == uid && record.Time < until; });
}
