#include "bridge/notification_center.h"
#include <algorithm>
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/codecs.h"
#include "engine/system/json_text.h"
#include "engine/system/native.h"

namespace KVOSDK {
namespace {
constexpr auto kNativeClass = "com.ostrivane.kvotolmandroid.notifications.NotificationCenterTolmWrapper";
// The argument of this notification is in base64.
constexpr auto kWithReceipt = "NOTIFICATION_PURCHASE_SUCCEEDED_WITH_RECEIPT";
std::unique_ptr<NotificationCenter> instance;

// Returns the object after "arg" exactly as it was sent, because receipts are signed: a parsed and rewritten text might
// not match the signature. Empty if there is no object.
std::string NestedArgument(std::string_view message) {
    const auto skip = [&](std::size_t at) {
        return std::min(message.find_first_not_of(" \t\r\n", at), message.size());
    };
    for (auto key = message.find("\"arg\""); key != message.npos; key = message.find("\"arg\"", key + 1)) {
        const auto colon = skip(key + 5);
        const auto begin = colon < message.size() && message[colon] == ':' ? skip(colon + 1) : message.size();
        if (begin == message.size() || message[begin] != '{') continue;
        bool quoted = false;
        int depth = 0;
        for (auto at = begin; at < message.size(); ++at) {
            const char c = message[at];
            if (quoted && c == '\\') ++at;
            else if (c == '"') quoted = !quoted;
            else if (!quoted && c == '{') ++depth;
            else if (!quoted && c == '}' && --depth == 0) return std::string(message.substr(begin, at + 1 - begin));
        }
    }
    return {};
}
}  // namespace

NotificationCenter& NotificationCenter::Instance() {
    if (!instance) instance = std::make_unique<NotificationCenter>();
    return *instance;
}
void NotificationCenter::ResetInstance() { instance.reset(); }

void NotificationCenter::AddObserver(const NotificationHandler& handler, const std::string& name) {
    auto& set = sets_[name];
    if (!set) {
        try {
            Native::Call(kNativeClass, "AddObserver", name);
        } catch (...) {
            sets_.erase(name);
            throw;
        }
        set = std::make_shared<HandlerSet>();
    }
    std::erase_if(set->handlers, [](const auto& one) { return !one; });
    if (Holds(set->handlers, handler)) return;
    set->handlers.push_back(handler);
    ++set->changes;
}

void NotificationCenter::RemoveObserver(const NotificationHandler& handler, const std::string& name) {
    if (!HasObserver(handler, name)) return;
    const auto set = sets_.find(name)->second;
    std::erase(set->handlers, handler);
    ++set->changes;
    if (!set->handlers.empty()) return;
    Native::Call(kNativeClass, "RemoveObserver", name);
    sets_.erase(name);
}

bool NotificationCenter::HasObserver(const NotificationHandler& handler, const std::string& name) const {
    const auto at = sets_.find(name);
    return at != sets_.end() && Holds(at->second->handlers, handler);
}

void NotificationCenter::RaiseNativeMessageToHandlerSet(const std::string& message) {
    const auto envelope = JsonText::Parse(message);
    if (!envelope || !envelope->is_object()) {
        LogBook::Warning("NotificationCenter: a message from the platform isn't a JSON object");
        return;
    }
    const auto text = [&](const char* member) {
        const auto at = envelope->find(member);
        return at != envelope->end() && at->is_string() ? at->get<std::string>() : std::string();
    };
    const std::string name = text("name");
    std::string argument = text("arg");
    if (argument.empty()) argument = NestedArgument(message);
    else if (name == kWithReceipt) {
        auto receipt = Codecs::FromBase64(argument);
        if (!receipt) {
            LogBook::Warning("NotificationCenter: the receipt of a purchase isn't valid Base64");
            return;
        }
        argument = std::move(*receipt);
    }
    const auto at = sets_.find(name);
    if (at == sets_.end()) {
        LogBook::Info("NotificationCenter. Notification: \"" + name +
                      "\" does not have an observer added yet. This notification is going to be cleared.");
        return;
    }
    const auto set = at->second;  // Keeps the set alive if a handler removes the last observer.
    const int before = set->changes;
    for (const auto& handler : std::vector(set->handlers)) {
        handler(argument);
        if (set->changes != before) break;
    }
}
}  // namespace KVOSDK
