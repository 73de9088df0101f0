#include "live/server_configs.h"
#include <cstdlib>
#include "core/addresses.h"
#include "core/internet_monitor.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/plain_text.h"
#include "engine/system/preferences.h"
#include "live/remote_log.h"
#include "live/start_steps.h"

using Mode = ServerSideConfigLoaderCacheMode;

namespace {
struct CacheItem {
    std::int64_t Timestamp = 0;
    std::string Data;
    void Describe(Members& m) { m("Timestamp", Timestamp)("Data", Data); }
};
}  // namespace

void ServerSideConfigLoaderBase::Update() {
    if (!Backend::HasAddress()) return;
    if (const auto last = ReadLong(Preferences::Text(TimeKey(), ""))) {
        const auto passed = DeviceClock::Unix() - *last;
        if (passed >= 0 && passed <= settings_.CheckInterval) {
            if (ProvideFromCache()) OnDataReceived();
            return;
        }
        Preferences::Delete(TimeKey());
    }
    if (settings_.CacheMode == Mode::Cache && ProvideFromCache()) return ReportData();
    Backend::Post(settings_.Url, {}, {this, &ServerSideConfigLoaderBase::OnResponse});
}

void ServerSideConfigLoaderBase::OnResponse(const BackendResponse& response) {
    if (response.IsOk && ParseResponse(response.ResultAsJson())) {
        CacheItem item{DeviceClock::Unix(), response.ResultAsText};
        Json json;
        WriteRecord(item, json);
        Preferences::Set(CacheKey(), JsonText::Write(json));
        return ReportData();
    }
    if (settings_.CacheMode == Mode::Fallback && ProvideFromCache()) return ReportData();
    OnDataRequestFailed();
}

void ServerSideConfigLoaderBase::ReportData() {
    OnDataReceived();
    Preferences::Set(TimeKey(), std::to_string(DeviceClock::Unix()));
}

bool ServerSideConfigLoaderBase::ProvideFromCache() {
    if (settings_.CacheMode == Mode::Disabled) return false;
    const auto text = LoadFromCache();
    const auto json = text ? JsonText::Parse(*text) : tl::unexpected(std::string());
    if (json && ParseResponse(*json)) return true;
    Preferences::Delete(CacheKey());
    return false;
}
std::optional<std::string> ServerSideConfigLoaderBase::LoadFromCache() const {
    CacheItem item;
    if (!ParseRecord(Preferences::Text(CacheKey(), ""), item)) return {};
    const bool old =
        settings_.CacheLifetime >= 0 && std::llabs(DeviceClock::Unix() - item.Timestamp) > settings_.CacheLifetime;
    return old ? std::nullopt : std::optional(item.Data);
}

namespace {
tl::expected<ForcedUpdateServerConfig, std::string> ParseVersions(const Json& message) {
    if (!message.is_structured()) return tl::unexpected(std::string("the versions are missing"));
    return ForcedUpdateServerConfig{LooseJson::Text(LooseJson::Member(message, "min_version")),
                                    LooseJson::Text(LooseJson::Member(message, "last_version"))};
}
tl::expected<SilentUpdatePackages, std::string> ParsePackages(const Json& message) {
    if (!message.is_array()) return tl::unexpected(std::string("the list of update packages isn't a list"));
    SilentUpdatePackages all;
    for (auto& package : message) {
        const auto member = [&](std::string_view name) { return LooseJson::Text(LooseJson::Member(package, name)); };
        all.push_back({.Id = static_cast<std::int32_t>(LooseJson::Long(LooseJson::Member(package, "id"))),
                       .VersionFrom = member("version_from"),
                       .VersionTo = member("version_to"),
                       .Url = member("url"),
                       .Crc = member("crc")});
    }
    return all;
}
template <class T>
auto Loader(ServerSideConfigLoaderBase::Settings settings, typename ServerSideConfigLoader<T>::Parse parse) {
    return New<ServerSideConfigLoader<T>>(std::move(settings), parse);
}
}  // namespace

void SilentUpdatePackage::Describe(Members& m) {
    m("Id", Id)("VersionFrom", VersionFrom)("VersionTo", VersionTo)("Url", Url)("Crc", Crc);
    m("Installed", Installed)("Items", Items);
}

ServerSideConfigsManager::ServerSideConfigsManager()
    : GameEvents(Loader<GameEventServerConfigs>({"GameEventServerSideConfigLoader", "game-event/get", Mode::Fallback},
                                                &ParseEventSchedule)),
      ForcedUpdate(Loader<ForcedUpdateServerConfig>(
          {"ForcedUpdateServerSideConfigLoader", "forced-update/get", Mode::Fallback, 600, -1}, &ParseVersions)),
      SilentUpdate(Loader<SilentUpdatePackages>(
          {"SilentUpdateServerSideConfigLoader", "client-update/get", Mode::Cache}, &ParsePackages)) {
    if (const auto internet = InternetMonitorService::Current())
        internet->OnStateChange.Connect(this, [this](InternetConnectionState state) {
            if (state == InternetConnectionState::Available) UpdateAll();
        });
}

void ServerSideConfigsManager::UpdateAll() {
    GameEvents->Update();
    ForcedUpdate->Update();
    SilentUpdate->Update();
}

void ServerSideConfigInitComponent::Execute() {
    if (!RemoteLogService::Current() && !Addresses::Get().Log.empty()) RemoteLogService::SetManager(New<RemoteLog>());
    const auto configs = New<ServerSideConfigsManager>();
    const auto schedule = New<EventSchedule>();
    ServerSideConfigService::SetManager(configs);
    EventScheduleService::SetManager(schedule);
    const auto& events = configs->GameEvents;
    events->OnDataReceived.Connect(schedule.get(), [schedule = Handle(schedule.get()), events = Handle(events.get())] {
        schedule->Receive(*events->Data());
    });
    configs->UpdateAll();
    Complete();
}
