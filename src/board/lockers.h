// Counted locks. Several objects can lock the same thing, such as a cell. Each of them must unlock it as often as it
// has locked it, so features can't remove each other's locks.
#pragma once
#include <typeindex>
#include <vector>
#include "core/entity.h"

// The locks of one thing, such as a cell, the camera or the board steps.
class Lockers {
public:
    bool IsLocked() const { return !lockers_.empty(); }
    // True if locked by any class other than these. A subclass counts as another class.
    bool IsLocked(const std::vector<std::type_index>& ignoredByTypes) const;
    void Lock(const Object& locker) { lockers_.push_back({locker.Id(), typeid(locker)}); }
    void Unlock(const Object& locker);     // Removes one lock of this object, if any.
    void UnlockAll(const Object& locker);  // Removes all locks of this object.
    bool IsHeldBy(const Object& locker) const;

private:
    struct Hold {
        ObjectId locker_id;
        std::type_index type;
    };
    std::vector<Hold> lockers_;
};

// Add this to a component that features can lock, such as the one for dragging a piece.
class LockerComponent : public Component<LockerComponent> {
public:
    bool IsLocked() const { return holds_.IsLocked(); }
    // `multiple` false: no effect if `locker` has a lock already.
    void Lock(const Object& locker, bool multiple = true) {
        if (multiple || !holds_.IsHeldBy(locker)) holds_.Lock(locker);
    }
    void Unlock(const Object& locker, bool all = false) { all ? holds_.UnlockAll(locker) : holds_.Unlock(locker); }

private:
    Lockers holds_;
};

// A component that can be locked, through a LockerComponent of its own.
class ILockerComponent {
public:
    virtual ~ILockerComponent() = default;
    virtual Handle<LockerComponent> Locker() const = 0;
};
