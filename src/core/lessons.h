// The player's progress in the tutorial, for all modules. The lessons themselves are in the module tutorial.
#pragma once
#include "core/service.h"
#include "engine/base/signal.h"

namespace Lesson {
enum : int {  // Saves use these numbers. tutorial/steps has a class for each lesson.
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
    virtual bool IsStarted(int step) const = 0;  // True if the lesson was ever shown.
    Signal<int> OnCompleted;                     // Raised once for each lesson.
};
class TutorialProgressService : public QvService<ITutorialProgress> {
public:
    static bool IsCompeted(int step) {  // Also true if there is no tutorial.
        const auto tutorial = Current();
        return !tutorial || tutorial->IsCompeted(step);
    }
    static bool IsUnderWay(int step) {
        const auto tutorial = Current();
        return tutorial && tutorial->IsStarted(step) && !tutorial->IsCompeted(step);
    }
};
