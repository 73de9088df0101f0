#include "pieces/event_settings.h"
#include <map>
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "profile/current_profile.h"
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

static const std::map<EventGameType, EventSettings>& Settings() {
    static const auto all = [] {
        auto table = ResourceConfigDataMapper("configs/eventKinds.data").LoadData<std::vector<EventSettings>>();
        if (!table) throw std::logic_error(table.error());
        std::map<EventGameType, EventSettings> settings;
        for (auto& one : *table) settings.emplace(one.Type, one);
        return settings;
    }();
    return all;
}
const EventSettings& EventSettings::Of(EventGameType type) { return Settings().at(type); }
const EventSettings* EventSettings::OfField(std::string_view name) {
    for (const auto& [type, event] : Settings())
        if (event.IsIsland() && event.FieldName == name) return &event;
    return nullptr;
}

bool EventSettings::IsHere() const {
    const auto profile = CurrentProfile();
    return profile && profile->PlayedFieldName() == FieldName;
}
// Events of one group exclude each other. Rushes and the workshop do so, too: both need the player's whole day.
bool EventSettings::Excludes(EventGroup other) const {
    const auto day = [](EventGroup group) { return group == EventGroup::Workshop ? EventGroup::Middle : group; };
    return day(Group) == day(other);
}
