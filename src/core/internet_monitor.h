// Checks once per second whether the device is online, and raises OnStateChange when the state changes.
#pragma once
#include <functional>
#include "core/service.h"
#include "engine/base/signal.h"

enum class InternetConnectionState { Unknown, Available, NotAvailable };

class InternetMonitor : public Object {
public:
    explicit InternetMonitor(std::function<bool()> check);
    Signal<InternetConnectionState> OnStateChange;  // Not raised by the first check.
    InternetConnectionState State() const { return state_; }
    bool IsInternetAvailable() const { return check_(); }  // Checks the connection now.

private:
    void Check();
    std::function<bool()> check_;
    InternetConnectionState state_ = InternetConnectionState::Unknown;
};
class InternetMonitorService : public QvService<InternetMonitor> {
public:
    static bool IsOffline() { return Current() && !Current()->IsInternetAvailable(); }
};
