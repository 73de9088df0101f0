#include "live/server_time.h"
#include "core/addresses.h"
#include "engine/base/json.h"
#include "engine/system/http.h"
#include "engine/system/json_text.h"

void KvoServerTimeProvider::GetServerTime(Later<bool, std::int64_t> on_done) {
    const auto answered = [on_done](const HttpResponse& answer) {
        const auto json = JsonText::Parse(answer.outcome == HttpResponse::Outcome::Answered ? answer.body : "");
        const auto time =
            json ? DateTime::Parse(LooseJson::Text(LooseJson::Member(LooseJson::Member(*json, "result"), "message")),
                                   DateTime::Zone::Utc)
                 : std::nullopt;
        const bool is_possible = time && time->Split().year >= 2000 && time->Split().year <= 2100;
        on_done(is_possible, is_possible ? time->Unix() : 0);
    };
    Http::Send({.url = url_, .headers = {{"Cache-Control", "no-cache"}}, .timeout = TIMEOUT_SECONDS}, {this, answered});
}

std::vector<std::shared_ptr<IServerTimeProvider>> ServerTimeProviders() {
    std::vector<std::shared_ptr<IServerTimeProvider>> all;
    const auto& addresses = Addresses::Get();
    if (!addresses.Backend.empty()) all.push_back(New<KvoServerTimeProvider>(addresses.Backend + "/time"));
    if (!addresses.Time.empty()) all.push_back(New<KvoServerTimeProvider>(addresses.Time + "/Hollowmere/time"));
    return all;
}
