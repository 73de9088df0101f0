// What everybody may ask of the lessons of the first minutes, which are built far above (tutorial/).
#pragma once
#include "core/service.h"
#include "engine/base/signal.h"

namespace Lesson {
enum : int {  // saved by number; tutorial/steps has a class for each
    Orders = -4,
    Islands = -3,
    Buttons = -2,
    Camera = 0,
    FirstMatch,
    Merge3,
    Fog,
    Builders,
    Trees,
    FirstOrder,
    Book,
    Market,
    Merge5,
    Energy,
    Lottery,
    Orb,
    Mine,
    DailyTasks,
    Helper,
    ExtraBuilder,
    Plinth,
    RetiredCrops,
    Leprechaun,
    Leftovers,
    FallowGarden,
    Parcel,
    SpeedUp,
    BuildingSite
};
}

class ITutorialProgress : public Object {
public:
    virtual bool IsCompeted(int step) const = 0;
    virtual bool IsStarted(int step) const = 0;  // it has shown itself
    Signal<int> OnCompleted;                     // once for each step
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
