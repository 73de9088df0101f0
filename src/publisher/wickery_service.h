// The publisher's service that stores letters for players. The result of a call arrives later, as a message to one of
// the methods of kReceiver (Native::Receive).
#pragma once
#include "bridge/facades.h"

namespace KVOSDK {
struct Wickery : Facade<Wickery> {
    static constexpr auto kClass = "com.ostrivane.wickery.tolmwrapper.WickeryWrapper";
    static constexpr auto kReceiver = "Wickery.MessageReceiver";
    static constexpr auto kReceived = "OnMessagesReceived", kFailed = "OnMessageRequestFailed";
    static constexpr auto kReported = "OnReportActionSucceeded", kNotReported = "OnReportActionFailed";

    static void requestMessages() { Call("requestMessages", kReceiver, kReceived, kFailed); }
    static void reportMessageAction(const std::string& message, const std::string& action) {
        Call("reportMessageAction", kReceiver, kReported, kNotReported, message, action);
    }
};
}  // namespace KVOSDK
