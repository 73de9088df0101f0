// The game clock: the last time a server told, plus what the device's monotonic clock has counted since. Turning the
// device's date wins nothing. It is kept between runs and taken back only while it is still plausible.
#pragma once
#include <functional>
#include "core/service.h"
#include "engine/base/later.h"
#include "engine/system/time.h"

class IServerTimeProvider : public Object {
public:
    virtual void GetServerTime(Later<bool, std::int64_t> on_done) = 0;  // whether it answered, and its unix seconds
};

class SecuredTimeManager : public Object {
public:
    enum class SyncState { NotSynced, SyncOk, SyncInProgress, SyncFailed };

    SecuredTimeManager();  // with the kept base, if there is one and it is plausible
    SyncState State() const { return state_; }
    bool IsSyncedWithServer() const { return state_ == SyncState::SyncOk; }
    DateTime UtcNow() const;
    DateTime Now() const { return ToLocal(UtcNow()); }

    SecuredTimeManager& AddServerTimeProvider(std::shared_ptr<IServerTimeProvider> provider);
    void SyncWithServer(Later<bool> on_done);  // asks one after another, until one answers
    void BelieveDevice();                      // where there is no server; a later start with one asks it

private:
    void Ask(std::size_t provider, Later<bool> on_done);
    void SetBase(std::int64_t server_seconds);
    void Keep() const;
    static void Forget();
    void Restore();
    std::vector<std::shared_ptr<IServerTimeProvider>> providers_;
    SyncState state_ = SyncState::NotSynced;
    std::int64_t monotonic_ = 0, server_ = 0, local_ = 0;  // the base: all three of one moment
};

class SecuredTimeService : public QvService<SecuredTimeManager> {};
