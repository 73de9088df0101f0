// Asks players with an old version to update the game. If the version is no longer supported, the message can't be
// closed. Otherwise the player can cancel, and is asked at most once per hour. Both messages wait for a calm moment
// (ui/safe_queue.h).
#pragma once
#include "core/service.h"

class ForcedUpdateManager : public Object {
public:
    // Checks now, and whenever the server sends the supported versions, until the game is reloaded (see
    // server_configs.h).
    void Init();
    void Check();

private:
    void ScheduleMessage(bool force);
};
class ForcedUpdateService : public QvService<ForcedUpdateManager> {};
