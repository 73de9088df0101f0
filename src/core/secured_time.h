// The game clock: the latest time from a server, plus the time that has passed since then on the device's monotonic
// clock. So players gain nothing by changing the device's date. The server's time is saved, and used again in the next
// run if the device's date and its monotonic clock still agree.
#pragma once
#include <functional>
#include "core/service.h"
#include "engine/base/later.h"
#include "engine/system/time.h"

class IServerTimeProvider : public Object {
public:
    virtual void GetServerTime(Later<bool, std::int64_t> on_done) = 0;  // Reports success and the Unix time in seconds.
};

class SecuredTimeManager : public Object {
public:
    enum class SyncState { NotSynced, SyncOk, SyncInProgress, SyncFailed };

    SecuredTimeManager();  // Restores the saved time if it is plausible.
    SyncState State() const { return state_; }
    // Also true if the time was restored from the last run, or is the device's (see UseDeviceClock).
    bool IsSyncedWithServer() const { return state_ == SyncState::SyncOk; }
    // In the year 1970 until the time is known.
    DateTime UtcNow() const;
    DateTime Now() const { return ToLocal(UtcNow()); }

    SecuredTimeManager& AddServerTimeProvider(std::shared_ptr<IServerTimeProvider> provider);
    void SyncWithServer(Later<bool> on_done);  // Asks the providers in turn until one responds.
    void UseDeviceClock();                     // Call if there is no time server: uses the device's date.

private:
    void Ask(std::size_t provider, Later<bool> on_done);
    void SetBase(std::int64_t server_seconds);
    void Keep() const;
    static void Forget();
    void Restore();
    std::vector<std::shared_ptr<IServerTimeProvider>> providers_;
    SyncState state_ = SyncState::NotSynced;
    // When the time was last set, on three clocks: the monotonic clock in milliseconds, the server's and the device's
    // clock in Unix seconds.
    std::int64_t monotonic_ = 0, server_ = 0, local_ = 0;
};

class SecuredTimeService : public QvService<SecuredTimeManager> {};
