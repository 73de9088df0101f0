// Locks that somebody holds: a thing is locked as long as anybody holds it. Holding is counted, so two features that
// lock the same thing never release each other's hold. A holder is known by its identity and its exact class.
#pragma once
#include <typeindex>
#include <vector>
#include "core/entity.h"

// All who lock one thing: a cell of a layer, the camera, the steps of the board.
class Lockers {
public:
    bool IsLocked() const { return !lockers_.empty(); }
    // Whether anybody holds it whose class is none of these.
    bool IsLocked(const std::vector<std::type_index>& ignoredByTypes) const;
    void Lock(const Object& locker) { lockers_.push_back({locker.Id(), typeid(locker)}); }
    void Unlock(const Object& locker);     // one hold; nothing when it holds none
    void UnlockAll(const Object& locker);  // all that it holds
    bool IsHeldBy(const Object& locker) const;

private:
    struct Hold {
        ObjectId who;
        std::type_index type;
    };
    std::vector<Hold> lockers_;
};

// Locks a feature of the entity it stands on: the dragging of a piece, the touch of the board.
class LockerComponent : public Component<LockerComponent> {
public:
    bool IsLocked() const { return holds_.IsLocked(); }
    // Without `multiple` a locker that holds it already takes no second hold.
    void Lock(const Object& locker, bool multiple = true) {
        if (multiple || !holds_.IsHeldBy(locker)) holds_.Lock(locker);
    }
    void Unlock(const Object& locker, bool all = false) { all ? holds_.UnlockAll(locker) : holds_.Unlock(locker); }

private:
    Lockers holds_;
};

// A component that can be locked: an entity with a locker of its own.
class ILockerComponent {
public:
    virtual ~ILockerComponent() = default;
    virtual Handle<LockerComponent> Locker() const = 0;
};
