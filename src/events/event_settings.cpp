#include "events/event_settings.h"
#include "board/piece_ids.h"
#include "core/currency.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"

namespace {
EventSettings Boost(std::string_view key) { return {.Group = EventGroup::Short, .WindowKey = key}; }
EventSettings Rush(std::string_view key, bool announced) {
    return {.Group = EventGroup::Middle,
            .WindowKey = key,
            .TokenName = Currency::Token,
            .StepName = Currency::TokenStep,
            .HasIntro = announced};
}
EventSettings Island(std::string_view key, std::string_view field) {
    return {.Group = EventGroup::Long,
            .WindowKey = key,
            .FieldName = field,
            .TokenName = Currency::EventToken,
            .StepName = Currency::EventTokenStep,
            .HasIntro = true};
}
EventSettings Season(std::string_view key, int chain, int chests, std::string_view conversation) {
    return {.Group = EventGroup::Seasonal,
            .WindowKey = key,
            .SeasonChain = chain,
            .SeasonChests = chests,
            .EndConversation = conversation};
}
}  // namespace

const EventSettings& EventSettings::Of(EventGameType type) {
    using enum EventGameType;
    static const std::map<EventGameType, EventSettings> all{
        {GnomeRush, Rush("GnomeRush", true)},
        {GnomeRush4, Rush("GnomeRush", true)},
        {ChestRush, Rush("ChestRush", true)},
        {ChestRush4, Rush("ChestRush", true)},
        {OrderRush, Rush("OrderRush", false)},
        {IncreaseRefillRate, Boost("IncreaseRefillRate")},
        {CatchEnergizedFireflies, Boost("CatchEnergizedFireflies")},
        {ShortenConstructionTime, Boost("ShortenConstructionTime")},
        {ShortenHarvestTime, Boost("ShortenHarvestTime")},
        {UseSoftInsteadOfHardInTimers, Boost("UseSoftInsteadOfHardInTimers")},
        {UnicornIsland, Island("UnicornIsland", GameFieldNames::EVENT1_FIELD_NAME)},
        {FluffyIsland, Island("FluffyIsland", GameFieldNames::EVENT2_FIELD_NAME)},
        {PhoenixIsland, Island("PhoenixIsland", GameFieldNames::EVENT3_FIELD_NAME)},
        {SeasonalSpring, Season("SeasonalSpring", PieceType::SN_A1, PieceType::SN_CH1_A, "")},
        {SeasonalSummer, Season("SeasonalSummer", PieceType::SN_B1, PieceType::SN_CH1_B, "extra3")},
        {MagicWorkshop, {.Group = EventGroup::Workshop, .WindowKey = "MagicWorkshop", .HasIntro = true}}};
    const auto found = all.find(type);
    if (found == all.end())
        throw std::logic_error("event_settings.cpp has no line for event " + std::to_string(static_cast<int>(type)));
    return found->second;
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
