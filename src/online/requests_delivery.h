// What a server must still hear, and doesn't have to at once: each request waits in a queue until it has succeeded. One
// that fails goes to its end, for a later pass. Who keeps something with the player's island asks anew after a restart.
//
//     const auto delivery = RequestsDeliveryService::Current();
//     if (delivery->AddRequestToQueue({.RequestType = RequestsDeliveryIds::ClaimGift, .RequestData = gift}))
//         delivery->PerformRequests();
#pragma once
#include <map>
#include <set>
#include "core/service.h"
#include "engine/base/later.h"

enum class RequestsDeliveryIds { ClaimGift = 1 };

struct RequestsDeliveryDef {
    int Index = 0;  // its own in the queue
    RequestsDeliveryIds RequestType{};
    std::string RequestData{};  // as its transport reads it
};

class IRequestsDelivery : public Object {
public:
    using Queue = std::vector<RequestsDeliveryDef>;
    virtual bool TryAddRequestToQueue(const RequestsDeliveryDef& request, const Queue& queue) = 0;
    virtual void PerformRequest(const RequestsDeliveryDef& request, Later<bool> on_complete) = 0;
};

class RequestsDeliveryManager : public Object {
public:
    int MaxConcurrentRequests = 10;  // that a pass begins

    void RegisterTransport(RequestsDeliveryIds type, std::shared_ptr<IRequestsDelivery> transport);
    bool AddRequestToQueue(RequestsDeliveryDef request);  // unless its transport refuses it
    void PerformRequests();
    const IRequestsDelivery::Queue& GetRequestsQueue() const { return queue_; }

private:
    void OnComplete(int index, bool good);
    std::map<RequestsDeliveryIds, std::shared_ptr<IRequestsDelivery>> transports_;
    IRequestsDelivery::Queue queue_;
    std::set<int> performing_;
};
class RequestsDeliveryService : public QvService<RequestsDeliveryManager> {};
