// Sends what the game logs to a collector, one line at a time: for builds whose settings name one (addresses.h), to
// hunt a fault on devices out of reach. A line that doesn't arrive is lost, and nobody is told.
#pragma once
#include "core/service.h"

class Outbox;

class RemoteLog : public Object {
public:
    RemoteLog();
    ~RemoteLog();

private:
    void Add(std::string_view type, const std::string& message);
    std::shared_ptr<Outbox> outbox_;
    int listener_;
};
class RemoteLogService : public QvService<RemoteLog> {};
