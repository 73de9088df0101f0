#include "engine/system/native.h"
#include <map>
#include "engine/system/answers.h"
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
    Answers::Post([object = std::move(object), method = std::move(method), text = std::move(text)] {
        const auto at = receivers.find({object, method});
        if (at == receivers.end() || !at->second) {
            LogBook::Warning("a native message for " + object + "." + method + " finds nobody");
            return;
        }
        const auto receiver = at->second;  // it may make way for another meanwhile
        receiver(text);
    });
}

void Native::Receive(const std::string& object, const std::string& method, Later<const std::string&> receiver) {
    std::erase_if(receivers, [](const auto& r) { return !r.second; });
    receivers[{object, method}] = std::move(receiver);
}
