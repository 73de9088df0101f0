// Sends what the game logs to a collector, one line at a time: for builds whose settings name one (addresses.h), to
// hunt a fault on devices out of reach. A line that doesn't arrive is lost, and nobody is told.
#pragma once
#include <deque>
#include "core/service.h"
#include "engine/base/later.h"

struct HttpAnswer;

class RemoteLog : public Object {
public:
    RemoteLog();
    ~RemoteLog();

private:
    void Add(std::string_view type, const std::string& message);
    void Send();
    void OnSent(const HttpAnswer& answer);
    std::deque<std::string> waiting_;  // the oldest first
    bool is_sending_ = false;
    int listener_;
};
class RemoteLogService : public QvService<RemoteLog> {};
