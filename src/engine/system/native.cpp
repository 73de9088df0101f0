#include "engine/system/native.h"
#include <map>
#include "engine/system/main_thread.h"
#include "engine/system/native_stand_in.h"

namespace {
std::shared_ptr<NativeSide> side;
std::map<std::pair<std::string, std::string>, Later<const std::string&>> receivers;
}  // namespace

NativeSide& Native::Side() {
    if (!side) side = std::make_shared<NativeStandIn>();
    return *side;
}

void Native::Use(std::shared_ptr<NativeSide> to) { side = std::move(to); }

void Native::Send(std::string object, std::string method, std::string text) {
    MainThread::Post([object = std::move(object), method = std::move(method), text = std::move(text)] {
        const auto at = receivers.find({object, method});
        if (at == receivers.end() || !at->second) {
            LogBook::Warning("No receiver for the platform's message " + object + "." + method);
            return;
        }
        const auto receiver = at->second;  // A copy, as the callback may replace the receiver.
        receiver(text);
    });
}

void Native::Receive(const std::string& object, const std::string& method, Later<const std::string&> receiver) {
    std::erase_if(receivers, [](const auto& r) { return !r.second; });
    receivers[{object, method}] = std::move(receiver);
}
