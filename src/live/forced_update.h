// Tells the player of an old build that there is a newer one: too old a build asks until it is updated, one that still
// does asks at most once an hour. Both wait for a calm moment.
#pragma once
#include "core/service.h"

class ForcedUpdateManager : public Object {
public:
    void Init();  // listens to the server's word
    void Check();

private:
    void ScheduleMessage(bool force);
};
class ForcedUpdateService : public QvService<ForcedUpdateManager> {};
