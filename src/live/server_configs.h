// Configurations from the server, which may change any day: the schedule of events, the supported versions of the game,
// and content packages. All are requested at the start, when the player returns to the game, and when the internet is
// back, but at most every ten minutes:
//
//     if (const auto* versions = ServerSideConfigService::Current()->ForcedUpdate->Data()) ...
//     ServerSideConfigService::Current()->ForcedUpdate->OnDataReceived.Connect(this, &ForcedUpdateManager::Check);
//
// A reload of the game replaces the loaders by new ones, without data and without listeners. If the game has no server,
// nothing is requested.
#pragma once
#include <optional>
#include "core/record.h"
#include "core/service.h"
#include "engine/base/json_fwd.h"
#include "engine/base/signal.h"
#include "events/event_schedule.h"
#include "online/backend.h"

enum class ServerSideConfigLoaderCacheMode {
    Disabled,
    Cache,    // Uses the saved response while it is valid, else asks the server.
    Fallback  // Uses the saved response if the server fails.
};

class ServerSideConfigLoaderBase : public Object {
public:
    struct Settings {
        std::string Name;  // Prefix of the loader's keys in the preferences.
        std::string Url;   // The endpoint, for example "game-event/get".
        ServerSideConfigLoaderCacheMode CacheMode = ServerSideConfigLoaderCacheMode::Disabled;
        int CheckInterval = 600;  // Minimum time between a response and the next request, in seconds.
        int CacheLifetime = 600;  // How long the saved response is valid, in seconds. Negative: always.
    };
    explicit ServerSideConfigLoaderBase(Settings settings) : settings_(std::move(settings)) {}
    void Update();
    Signal<> OnDataReceived, OnDataRequestFailed;

protected:
    // Returns false if the response is invalid; the old data stays.
    virtual bool ParseResponse(const Json& message) = 0;

private:
    void Send();
    void OnResponse(const BackendResponse& response);
    bool ProvideFromCache();
    std::optional<std::string> LoadFromCache() const;
    void ReportData();
    std::string TimeKey() const { return settings_.Name + "_timestamp"; }
    std::string CacheKey() const { return settings_.Name + "_cache"; }
    Settings settings_;
};

template <class T>
class ServerSideConfigLoader : public ServerSideConfigLoaderBase {
public:
    using Parse = tl::expected<T, std::string> (*)(const Json& message);
    ServerSideConfigLoader(Settings settings, Parse parse)
        : ServerSideConfigLoaderBase(std::move(settings)), parse_(parse) {}
    const T* Data() const { return data_ ? &*data_ : nullptr; }

private:
    bool ParseResponse(const Json& message) override {
        auto data = parse_(message);
        if (data) data_ = std::move(*data);
        else LogBook::Warning(data.error());
        return data.has_value();
    }
    Parse parse_;
    std::optional<T> data_;
};

struct ForcedUpdateServerConfig {
    std::string ForceVersion;   // Older versions must be updated.
    std::string NotifyVersion;  // Players with older versions are asked to update.
};

struct SilentUpdateItem {  // A table that replaces one of the game's own.
    std::string FileName;
    std::string Content;  // Saved separately, as a file (prefs_files.h).
    void Describe(Members& m) { m("FileName", FileName); }
};
struct SilentUpdatePackage {
    std::int32_t Id = 0;                 // If two packages have the same table, the higher id wins.
    std::string VersionFrom, VersionTo;  // Oldest and newest version of the game that use the package.
    std::string Url, Crc;                // Address and MD5 of the zip archive.
    bool Installed = false;              // False: not in use yet.
    std::vector<SilentUpdateItem> Items{};
    void Describe(Members& m);
};
using SilentUpdatePackages = std::vector<SilentUpdatePackage>;

class ServerSideConfigsManager : public Object {
public:
    ServerSideConfigsManager();
    void UpdateAll();
    const std::shared_ptr<ServerSideConfigLoader<GameEventServerConfigs>> GameEvents;
    const std::shared_ptr<ServerSideConfigLoader<ForcedUpdateServerConfig>> ForcedUpdate;
    const std::shared_ptr<ServerSideConfigLoader<SilentUpdatePackages>> SilentUpdate;
};
class ServerSideConfigService : public QvService<ServerSideConfigsManager> {};
