// Queue of requests that a server must receive, but not at once. A request stays in the queue until it has succeeded. A
// failed request moves to the end, for a later call of PerformRequests(). The queue isn't saved: after a restart, its
// users must add their requests again.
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
    int Index = 0;  // Unique in the queue.
    RequestsDeliveryIds RequestType{};
    std::string RequestData{};  // In the format that the transport expects.
};

// A transport: sends all requests of one type. TryAddRequestToQueue() returns false if the request isn't needed, for
// example because the same one is already in the queue.
class IRequestsDelivery : public Object {
public:
    using Queue = std::vector<RequestsDeliveryDef>;
    virtual bool TryAddRequestToQueue(const RequestsDeliveryDef& request, const Queue& queue) = 0;
    virtual void PerformRequest(const RequestsDeliveryDef& request, Later<bool> on_complete) = 0;
};

class RequestsDeliveryManager : public Object {
public:
    int MaxConcurrentRequests = 10;  // How many requests each call of PerformRequests() sends at most.

    void RegisterTransport(RequestsDeliveryIds type, std::shared_ptr<IRequestsDelivery> transport);
    // Returns false if the transport refuses the request, or if there is no transport for its type.
    bool AddRequestToQueue(RequestsDeliveryDef request);
    void PerformRequests();
    const IRequestsDelivery::Queue& GetRequestsQueue() const { return queue_; }

private:
    void OnComplete(int index, bool good);
    std::map<RequestsDeliveryIds, std::shared_ptr<IRequestsDelivery>> transports_;
    IRequestsDelivery::Queue queue_;
    std::set<int> performing_;
};
class RequestsDeliveryService : public QvService<RequestsDeliveryManager> {};
