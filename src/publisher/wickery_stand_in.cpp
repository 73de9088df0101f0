// On the desktop, letters come over HTTP from the server set in Addresses::Inbox.
#include "bridge/stand_in.h"
#include "core/addresses.h"
#include "engine/system/codecs.h"
#include "engine/system/http.h"
#include "engine/system/native_stand_in.h"
#include "publisher/wickery_service.h"

using KVOSDK::Wickery;

namespace {
std::string Mailbox() {
    return Addresses::Get().Inbox + "/letters/" + Codecs::UrlEncode(KVOSDK::kvoQuor::currentQuorId().value_or(""));
}
Http::Done AnswerTo(const NativeValues& call) {
    const auto text = [&](std::size_t i) { return std::get<std::string>(call.at(i)); };
    return Always{[object = text(0), good = text(1), bad = text(2)](const HttpResponse& answer) {
        Native::Send(object, answer.Good() ? good : bad, answer.Good() ? answer.body : answer.error);
    }};
}

const NativeStandIn::Part kLetters([](NativeStandIn& side) {
    side.On(Wickery::kClass, "requestMessages", [](const NativeValues& call) {
        Http::Send({.url = Mailbox(), .headers = {{"Cache-Control", "no-cache"}}, .timeout = 30, .most = 4 << 20},
                   AnswerTo(call));
        return NativeValue();
    });
    side.On(Wickery::kClass, "reportMessageAction", [](const NativeValues& call) {
        const auto text = [&](std::size_t i) { return std::get<std::string>(call.at(i)); };
        Http::Send({.url = Mailbox(),
                    .method = "POST",
                    .form = {{{.name = "message", .value = text(3)}, {.name = "action", .value = text(4)}}},
                    .timeout = 30},
                   AnswerTo(call));
        return NativeValue();
    });
});
}  // namespace
