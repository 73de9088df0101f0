#include "core/secured_time.h"
#include <cstdlib>
#include "engine/system/plain_text.h"
#include "engine/system/preferences.h"

namespace {
constexpr std::string_view kMonotonic = "SecuredTime_MonotonicTime";
constexpr std::string_view kServer = "SecuredTime_ServerTime";
constexpr std::string_view kLocal = "SecuredTime_LocalTime";
constexpr int kToleratedSeconds = 60;  // Allowed difference between the device's date and its monotonic clock.
}  // namespace

SecuredTimeManager::SecuredTimeManager() { Restore(); }

void SecuredTimeManager::Restore() {
    const auto read = [](std::string_view key) { return ReadLong(Preferences::Text(key, "")); };
    const auto monotonic = read(kMonotonic), server = read(kServer), local = read(kLocal);
    if (monotonic && server && local) {
        const std::int64_t passed = DeviceClock::Monotonic() - *monotonic, passed_local = DeviceClock::Unix() - *local;
        const int year = DeviceClock::UtcNow().Split().year;
        if (year >= 2000 && year <= 2100 && passed >= 0 && passed_local >= 0 &&
            std::llabs(passed_local - passed / 1000) <= kToleratedSeconds) {
            monotonic_ = *monotonic;
            server_ = *server;
            local_ = *local;
            state_ = SyncState::SyncOk;
            return;
        }
    }
    Forget();
}
void SecuredTimeManager::Forget() {
    for (auto key : {kMonotonic, kServer, kLocal}) Preferences::Delete(key);
}

DateTime SecuredTimeManager::UtcNow() const {
    return DateTime::OfUnix(server_) + TimeSpan::OfMillis(DeviceClock::Monotonic() - monotonic_);
}

SecuredTimeManager& SecuredTimeManager::AddServerTimeProvider(std::shared_ptr<IServerTimeProvider> provider) {
    providers_.push_back(std::move(provider));
    return *this;
}

void SecuredTimeManager::SyncWithServer(Later<bool> on_done) {
    state_ = SyncState::SyncInProgress;
    Ask(0, std::move(on_done));
}

void SecuredTimeManager::Ask(std::size_t provider, Later<bool> on_done) {
    if (provider >= providers_.size()) {
        state_ = SyncState::SyncFailed;
        return on_done(false);
    }
    const auto answered = [this, provider, on_done](bool ok, std::int64_t seconds) {
        if (!ok) return Ask(provider + 1, on_done);
        SetBase(seconds);
        Keep();
        on_done(true);
    };
    providers_[provider]->GetServerTime({this, answered});
}

void SecuredTimeManager::UseDeviceClock() {
    SetBase(DeviceClock::Unix());
    Forget();
}

void SecuredTimeManager::SetBase(std::int64_t server_seconds) {
    monotonic_ = DeviceClock::Monotonic();
    server_ = server_seconds;
    local_ = DeviceClock::Unix();
    state_ = SyncState::SyncOk;
}
void SecuredTimeManager::Keep() const {
    Preferences::Set(kMonotonic, std::to_string(monotonic_));
    Preferences::Set(kServer, std::to_string(server_));
    Preferences::Set(kLocal, std::to_string(local_));
    Preferences::Flush();
}
