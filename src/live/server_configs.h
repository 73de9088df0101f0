// What the server decides and may change any day: the schedule of events, which versions of the game still do, content
// packages. Each is asked for at the start and whenever the player comes back, at most once in ten minutes:
//
//     if (const auto* versions = ServerSideConfigService::Current()->ForcedUpdate->Data()) ...
//     ServerSideConfigService::Current()->ForcedUpdate->OnDataReceived.Connect(this, &ForcedUpdateManager::Check);
//
// A reload of the game makes all of this anew, without data and without listeners. Nobody is asked where no server is
// set.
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
    Cache,    // the last reply answers while it is good, and only then the server
    Fallback  // the last reply answers when the server doesn't
};

class ServerSideConfigLoaderBase : public Object {
public:
    struct Settings {
        std::string Name;  // under which the last reply is kept
        std::string Url;   // the endpoint
        ServerSideConfigLoaderCacheMode CacheMode = ServerSideConfigLoaderCacheMode::Disabled;
        int CheckInterval = 600;  // seconds after an answer in which the server isn't asked again
        int CacheLifetime = 600;  // of the last reply; below 0: for ever
    };
    explicit ServerSideConfigLoaderBase(Settings settings) : settings_(std::move(settings)) {}
    void Update();
    Signal<> OnDataReceived, OnDataRequestFailed;

protected:
    virtual bool ParseResponse(const Json& message) = 0;  // false: it is useless, and the data stays as it was

private:
    void Send();
    void OnResponse(const BackendResponse& response);
    bool ProvideFromCache();
    std::optional<std::string> LoadFromCache() const;
    void Answered();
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
    std::string ForceVersion;   // older ones must be updated
    std::string NotifyVersion;  // older ones may be
};

struct SilentUpdateItem {  // a table in place of one that came with the game
    std::string FileName;
    std::string Content;  // kept apart
    void Describe(Members& m) { m("FileName", FileName); }
};
struct SilentUpdatePackage {
    std::int32_t Id = 0;                 // of two that bring the same table, the higher one counts
    std::string VersionFrom, VersionTo;  // of the game, both included
    std::string Url, Crc;                // a zip archive and its MD5
    bool Installed = false;              // else it waits for that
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
