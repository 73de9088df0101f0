// Whether the device is connected: asked once a second, and told to whoever listens when it changes.
#pragma once
#include <functional>
#include "core/service.h"
#include "engine/base/signal.h"

enum class InternetConnectionState { Unknown, Available, NotAvailable };

class InternetMonitor : public Object {
public:
    explicit InternetMonitor(std::function<bool()> check);
    Signal<InternetConnectionState> OnStateChange;  // not for the first answer
    InternetConnectionState State() const { return state_; }
    bool IsInternetAvailable() const { return check_(); }  // now

private:
    void Check();
    std::function<bool()> check_;
    InternetConnectionState state_ = InternetConnectionState::Unknown;
};
class InternetMonitorService : public QvService<InternetMonitor> {
public:
    static bool IsOffline() { return Current() && !Current()->IsInternetAvailable(); }
};
