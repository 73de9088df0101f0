// Once per frame, asks the platform to send its queued notifications, and passes them to the NotificationCenter.
// Created at the start of the game and never removed. Notifications that come earlier wait in the platform's queue.
#pragma once
#include "engine/scene/scene.h"

namespace KVOSDK {
class TolmMessageHandler : public Behaviour {
public:
    static void Create();
    void OnStart() override;
    void Update() override;
};
}  // namespace KVOSDK
