// Two components of a piece: one for merging, one for dragging. Features can lock each of them (board/lockers.h).
#pragma once
#include "board/lockers.h"
#include "board/piece.h"

class MatchablePieceComponent : public Component<MatchablePieceComponent, ECSEntity>, public ILockerComponent {
public:
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }
    virtual bool IsMatchable() const { return !Locker()->IsLocked(); }
    // Permanently locks pieces that have no next piece in their chain, since they can't merge. Wishing orbs, which
    // replace any piece in a merge, stay unlocked.
    void OnRegisterEntity(ECSEntity& piece) override;
};

class DraggablePieceComponent : public Component<DraggablePieceComponent, ECSEntity>, public ILockerComponent {
public:
    Handle<LockerComponent> Locker() const override { return GetComponent<LockerComponent>(); }
    virtual bool IsDraggable(BoardPosition /*at*/) const { return !Locker()->IsLocked(); }
    // True if the piece can be dropped with its anchor at `to`. All cells it would cover must be free, or hold pieces
    // that can move away or that use the dropped piece.
    virtual bool IsValidDrag(BoardPosition to) const;
    // True if the piece at `to` uses the dropped piece (see DropToPieceComponent) instead of moving away.
    virtual bool IsUsedAt(BoardPosition to) const;
    // The cells that would merge if the piece were dropped at `to`. Empty if it wouldn't merge. With
    // `joins_neighbours`, `to` can also be a free cell: the piece then merges with those beside it.
    std::vector<BoardPosition> MergesAt(BoardPosition to, bool joins_neighbours = false) const;
    void OnRegisterEntity(ECSEntity& piece) override;

protected:
    Handle<Piece> context_;
};
