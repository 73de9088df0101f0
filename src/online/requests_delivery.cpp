#include "online/requests_delivery.h"
#include <algorithm>

void RequestsDeliveryManager::RegisterTransport(RequestsDeliveryIds type,
                                                std::shared_ptr<IRequestsDelivery> transport) {
    transports_.emplace(type, std::move(transport));
}

bool RequestsDeliveryManager::AddRequestToQueue(RequestsDeliveryDef request) {
    const auto transport = transports_.find(request.RequestType);
    if (transport == transports_.end() || !transport->second->TryAddRequestToQueue(request, queue_)) return false;
    const auto last = std::ranges::max_element(queue_, {}, &RequestsDeliveryDef::Index);
    request.Index = last == queue_.end() ? 1 : last->Index + 1;
    queue_.push_back(std::move(request));
    return true;
}

void RequestsDeliveryManager::PerformRequests() {
    auto pass = queue_;
    if (std::ssize(pass) > MaxConcurrentRequests) pass.resize(static_cast<std::size_t>(MaxConcurrentRequests));
    for (const auto& request : pass)
        if (performing_.insert(request.Index).second)
            transports_.at(request.RequestType)
                ->PerformRequest(request,
                                 {this, [this, index = request.Index](bool good) { OnComplete(index, good); }});
}
void RequestsDeliveryManager::OnComplete(int index, bool good) {
    performing_.erase(index);
    const auto request = std::ranges::find(queue_, index, &RequestsDeliveryDef::Index);
    if (request == queue_.end()) return;
    std::rotate(request, request + 1, queue_.end());
    if (good) queue_.pop_back();
}
