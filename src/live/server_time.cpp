#include "live/server_time.h"
#include "core/addresses.h"
#include "engine/base/json.h"
#include "engine/system/http.h"
#include "engine/system/json_text.h"

void KvoServerTimeProvider::GetServerTime(Later<bool, std::int64_t> on_done) {
    const auto answered = [on_done](const HttpAnswer& answer) {
        const auto json = JsonText::Parse(answer.outcome == HttpAnswer::Outcome::Answered ? answer.body : "");
        const auto time = json ? DateTime::Parse(Loose::Text(Loose::Member(Loose::Member(*json, "result"), "message")),
                                                 DateTime::Zone::Utc)
                               : std::nullopt;
        on_done(time.has_value(), time ? time->Unix() : 0);
    };
    Http::Get(url_, {this, answered}, TIMEOUT_SECONDS);
}

std::vector<std::shared_ptr<IServerTimeProvider>> ServerTimeProviders() {
    std::vector<std::shared_ptr<IServerTimeProvider>> all;
    const auto& addresses = Addresses::Get();
    if (!addresses.Backend.empty()) all.push_back(New<KvoServerTimeProvider>(addresses.Backend + "/time"));
    if (!addresses.Time.empty()) all.push_back(New<KvoServerTimeProvider>(addresses.Time + "/Hollowmere/time"));
    return all;
}
