// Fetches what the platform has to tell, once a frame, and hands it to the notification centre. It stays from the start
// of the game to its end; notices that come before it wait with the platform.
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
