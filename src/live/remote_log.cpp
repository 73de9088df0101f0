#include "live/remote_log.h"
#include "core/addresses.h"
#include "core/login.h"
#include "core/outbox.h"
#include "engine/base/json.h"
#include "engine/system/json_text.h"
#include "engine/system/main_thread.h"
#include "engine/system/native.h"
#include "profile/user_profile.h"

namespace {
thread_local bool is_sending = false;  // Prevents an endless loop: lines logged while sending aren't sent.

const char* TypeOf(LogBook::Level level) {
    return level == LogBook::Level::Info ? "log" : level == LogBook::Level::Warning ? "warning" : "error";
}
}  // namespace

RemoteLog::RemoteLog()
    : outbox_(New<Outbox>(HttpRequest{
          .url = Addresses::Get().Log,
          .method = "POST",
          .headers = {{"Content-Type", "application/json"}, {"Authorization", "Basic " + Addresses::Get().LogKey}},
          .timeout = 10})) {
    listener_ = LogBook::Listen([](LogBook::Level level, std::string_view text) {
        if (is_sending) return;
        std::string message(text);
        if (level == LogBook::Level::Error) message += '\n' + LogBook::Stack();
        MainThread::Post([type = TypeOf(level), message = std::move(message)] {
            is_sending = true;
            if (const auto log = RemoteLogService::Current()) log->Add(type, message);
            is_sending = false;
        });
    });
}
RemoteLog::~RemoteLog() { LogBook::Leave(listener_); }

void RemoteLog::Add(std::string_view type, const std::string& message) {
    const auto device = Native::Side().Facts();
    const auto login = LoginService::Current();
    const bool known = login && login->IsLoggedIn();
    const Json entry{{"deviceModel", device.model},
                     {"operatingSystem", device.system},
                     {"clientVersion", QvVersion::Get().CurrentVersion()},
                     {"sessionTime", UserProfile::GetSessionDate()},
                     {"sessionId", UserProfile::GetSessionId()},
                     {"logType", std::string(type)},
                     {"message", JsonText::Write(Json(message))},
                     {"userId", known ? login->UserId() : "none"},
                     {"supportId", known ? login->SupportId() : "none"}};
    outbox_->Post(JsonText::WriteIndented(entry));
}
