// Sends the game's log to a server, line by line, to find errors on devices that we can't access. Only for builds whose
// settings have an address for it (Addresses::Log). Lines that can't be sent are lost without notice.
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
