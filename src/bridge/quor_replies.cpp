/*
 * Matches responses from the native side with the callbacks that wait for them. Add stores a
 * callback under its method and id, and OnReply finds it by the first part of the text. Both share
 * waiting_, whose entry for a method outlives its callbacks, so a method is registered with Native
 * once.
 */
#include "bridge/quor_replies.h"
#include "engine/system/codecs.h"
#include "engine/system/plain_text.h"

namespace QUORSDK {
static constexpr auto kForAll = "";

QuorCallbackManager& QuorCallbackManager::Here() {
    if (!QuorCallbackService::Current()) QuorCallbackService::SetManager(New<QuorCallbackManager>());
    return *QuorCallbackService::Current();
}

std::string QuorCallbackManager::Add(const std::string& method, Waiting waiting, bool for_all) {
    if (!waiting_.contains(method))
        Native::Receive(kModule, method, {this, [this, method](const std::string& text) { OnReply(method, text); }});
    const std::string pid = for_all ? kForAll : Codecs::NewGuid();
    waiting_[method].insert_or_assign(pid, std::move(waiting));
    return pid;
}
void QuorCallbackManager::DeleteCallback(const std::string& pid) {
    for (auto& [method, all] : Here().waiting_) all.erase(pid);
}

void QuorCallbackManager::OnReply(const std::string& method, const std::string& text) {
    const auto split = Split(text, '|');
    const std::vector<std::string> parts(split.begin(), split.end());
    auto& all = waiting_[method];
    auto found = all.find(kForAll);
    if (found == all.end()) {
        if (parts.front() == NO_CALLBACK) return;
        found = all.find(parts.front());
    }
    if (found == all.end())
        return LogBook::Warning("QuorCallbackManager: No callback queued for PID [" + parts.front() + "]");
    // A copy, since the next line may destroy the stored callback, and the callback may itself add
    // or delete callbacks while it runs.
    const auto call = found->second.call;
    if (!found->second.is_kept) all.erase(found);
    try {
        call(parts);
    } catch (const std::runtime_error& error) { LogBook::Warning(method + ": invalid response: " + error.what()); }
}
}  // namespace QUORSDK
