// For what plays the platform: a notice for the game, as the publisher's services would send it. It waits until the
// game fetches it.
#pragma once
#include "engine/system/native.h"

inline void SendNotice(const std::string& name, const std::string& argument) {
    Native::Call("com.ostrivane.kvotolmandroid.notifications.NotificationQueueRunner", "post", name, argument);
}
