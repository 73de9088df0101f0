// Whether a piece takes part in merges, and whether and where the player may drag it. Both can be locked for a while.
#pragma once
#include "board/lockers.h"
#include "board/piece.h"

class MatchablePieceComponent : public Component<MatchablePieceComponent, ECSEntity>, public ILockerComponent {
public:
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }
    virtual bool IsMatchable() const { return !Locker()->IsLocked(); }
    void OnRegisterEntity(ECSEntity& piece) override;  // the last of a chain never matches, the wishing orb always does
};

class DraggablePieceComponent : public Component<DraggablePieceComponent, ECSEntity>, public ILockerComponent {
public:
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }
    virtual bool IsDraggable(BoardPosition /*at*/) const { return !Locker()->IsLocked(); }
    // May it be dropped with its anchor there? On free ground, on what gives way, and on what takes it.
    virtual bool IsValidDrag(BoardPosition to) const;
    virtual bool IsTakenAt(BoardPosition to) const;  // what stands there has a use for it, and doesn't give way
    // The field that would merge, if it were dropped there. From a free cell only who joins its like: she aimed at one.
    std::vector<BoardPosition> MergesAt(BoardPosition to, bool joins = false) const;
    void OnRegisterEntity(ECSEntity& piece) override;

protected:
    Handle<Piece> context_;
};
