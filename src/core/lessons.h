// What everybody may ask of the lessons of the first minutes, which are built far above (tutorial/).
#pragma once
#include "core/service.h"
#include "engine/base/signal.h"

class ITutorialProgress : public Object {
public:
    virtual bool IsCompeted(int step) const = 0;
    virtual bool IsStarted(int step) const = 0;  // it has shown itself
    Signal<int> OnCompleted;  // once for each step
};
class TutorialProgressService : public QvService<ITutorialProgress> {
public:
    static bool IsCompeted(int step) {  // whom nobody teaches needs no lesson
        const auto tutorial = Current();
        return !tutorial || tutorial->IsCompeted(step);
    }
    static bool IsUnderWay(int step) {
        const auto tutorial = Current();
        return tutorial && tutorial->IsStarted(step) && !tutorial->IsCompeted(step);
    }
};
