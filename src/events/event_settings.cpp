#include "events/event_settings.h"
#include <map>
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

void EventSettings::Describe(Members& m) {
    std::string chain, chests;
    m("Type", Type)("Like", Like)("Group", Group)("FieldName", FieldName)("HasIntro", HasIntro);
    m("Chain", chain)("Chests", chests)("EndConversation", EndConversation)("ReportedAs", ReportedAs);
    Chain = PieceType::Parse(chain);
    Chests = PieceType::Parse(chests);
    WindowKey = kEnumNames<EventGameType>[static_cast<std::size_t>(Like)];
    if (Group == EventGroup::Middle) TokenName = Currency::Token, StepName = Currency::TokenStep;
    if (Group == EventGroup::Long) TokenName = Currency::EventToken, StepName = Currency::EventTokenStep;
}

const EventSettings& EventSettings::Of(EventGameType type) {
    static const auto all = [] {
        auto table = ResourceConfigDataMapper("configs/eventKinds.data").LoadData<std::vector<EventSettings>>();
        if (!table) throw std::logic_error(table.error());
        std::map<EventGameType, EventSettings> settings;
        for (auto& one : *table) settings.emplace(one.Type, one);
        return settings;
    }();
    return all.at(type);
}

bool EventSettings::IsHere() const {
    const auto profiles = ProfileService::Current();
    const auto profile = profiles ? profiles->CurrentProfile() : nullptr;
    const auto island = profile ? profile->Field() : nullptr;
    return island && island->Name() == FieldName;
}
// A rush and the workshop both ask for the player's whole day.
bool EventSettings::Excludes(EventGroup other) const {
    const auto day = [](EventGroup group) { return group == EventGroup::Workshop ? EventGroup::Middle : group; };
    return day(Group) == day(other);
}
