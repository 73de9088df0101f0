#include "profile/user_profile.h"
#include <fmt/format.h>
#include <algorithm>
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/culture.h"
#include "engine/system/time.h"
#include "profile/base_information.h"
#include "profile/sequence_save.h"
#include "profile/user_purchases.h"
#include "profile/user_settings.h"

namespace {
const InRecords<MainFieldSaveComponent> main_field("MainFieldSaveComponent");
const InRecords<EventGame1SaveComponent> event1("EventGame1SaveComponent");
const InRecords<EventGame2SaveComponent> event2("EventGame2SaveComponent");
const InRecords<EventGame3SaveComponent> event3("EventGame3SaveComponent");

// True for components without progress or purchases. If one of them can't be saved, all others are saved nevertheless.
bool CanBeLost(const IECSSerializeable& part) {
    constexpr std::string_view kParts[] = {"AdSaveComponent", "AbTestSaveComponent", "SocialSaveComponent",
                                           "LocalNotificationsSaveComponent", "DeepLinkSaveComponent"};
    return Holds(kParts, RecordKinds::NameOf(part));
}
template <class Call>
void DoOrLose(const IECSSerializeable* part, const Call& call) try {
    call();
} catch (const std::exception& e) {
    if (!part || !CanBeLost(*part)) throw;
    LogBook::Warning(fmt::format("{} can't be saved: {}", RecordKinds::NameOf(*part), e.what()));
}
}  // namespace

void ProfileHeader::Describe(Members& m) {
    m("ClientID", ClientID)("SystemVersion", SystemVersion)("Version", Version)("Timestamp", Timestamp);
    m("GameVersion", GameVersion)("VersionsHistory", VersionsHistory)("Platform", Platform)("BuildType", BuildType);
}
void UserProfile::Describe(Members& m) {
    ProfileHeader::Describe(m);
    m("CurrentFieldName", next_field_name_);
    DescribeComponents(m);
}

Handle<FieldSaveComponent> UserProfile::FindField(std::string_view name) const {
    for (auto& field : GetComponentsBy<FieldSaveComponent>())
        if (field->Name() == name) return field;
    return nullptr;
}
void UserProfile::ToggleField(std::string_view name) {
    const auto field = FindField(name);
    if (!field) return LogBook::Error(fmt::format("Field with name {} not found in the save!", name));
    next_field_ = field;
    next_field_name_ = name;
}
void UserProfile::SetAllowDataCollect(bool allow) {
    played_field_ = next_field_;
    for (auto& part : GetComponentsBy<IProfileSaveComponent>()) {
        const auto* field = dynamic_cast<const FieldSaveComponent*>(part.Get());
        part->SetAllowDataCollect(allow && (!field || next_field_ == field));
    }
}

void UserProfile::Collect() {
    for (auto& part : GetComponentsBy<IProfileSaveComponent>())
        if (part->AllowDataCollect()) DoOrLose(dynamic_cast<IECSSerializeable*>(part.Get()), [&] { part->Collect(); });
}
void UserProfile::WriteComponent(Members& m, IECSSerializeable& component) {
    if (!CanBeLost(component)) return component.Describe(m);
    Json apart = Json::object();
    DoOrLose(&component, [&] { WriteRecord(component, apart); });
    m.Value(apart);
}

StorageItem& UserProfile::GetStorageItem(std::string_view currency) {
    return GetComponent<UserPurchasesComponent>()->GetStorageItem(currency);
}
Handle<BaseInformationSaveComponent> UserProfile::BaseInformation() const {
    return GetComponent<BaseInformationSaveComponent>();
}
Handle<UserSettingsComponent> UserProfile::Settings() const { return GetComponent<UserSettingsComponent>(); }
Handle<SequenceSaveComponent> UserProfile::SequenceSave() const { return GetComponent<SequenceSaveComponent>(); }

const std::string& UserProfile::GetSessionId() {
    static const std::string id = [] {
        auto digits = fmt::format("{:x}", (DeviceClock::Now() - DateTime::Of(2020, 7, 1)).ticks);
        std::ranges::reverse(digits);
        return digits;
    }();
    return id;
}
const std::string& UserProfile::GetSessionDate() {
    static const std::string date = Culture::DateAndTime(DeviceClock::Now());
    return date;
}
