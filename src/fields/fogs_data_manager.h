// The fogs over the island that is played: which still lie there, and which the player has cleared.
#pragma once
#include "core/game_data.h"
#include "core/half_done.h"
#include "fields/island_def.h"
#include "render/grid_outline.h"

struct Deal;

// The piece that stands for a fog on the board.
class IFogObserver {
public:
    virtual ~IFogObserver() = default;
    virtual bool CanBeReached() const = 0;        // a path leads there
    virtual void UpdateResource(int offset) = 0;  // what it waits for has changed
    virtual void UpdateOffer() {}                 // the player has more lamplight, or less
    virtual bool CanBeCleared() const { return false; }
    virtual bool IsActive() const { return false; }   // the player can do something about it
    virtual bool IsOpening() const { return false; }  // paid for, and still there
    virtual void Open() {}
};

class FogsDataManager : public Component<FogsDataManager, DataManager>, public IHalfDone {
public:
    using Fog = std::shared_ptr<const FogDef>;
    using FogsByCenter = OrderedMap<BoardPosition, Fog>;

    void OnRegisterEntity(ECSEntity& entity) override;
    void Reload() override;
    bool IsLoaded() const { return loaded_; }  // otherwise nobody knows where pieces may stand

    const std::vector<Fog>& Fogs() const { return fogs_; }  // all, as the design lists them
    const FogsByCenter& VisibleFogPositions() const { return visible_; }
    const FogsByCenter& ClearedFogPositions() const { return cleared_; }  // those of earlier visits first, as listed
    // None before the first. Until she lifts another one it is the last that the save names, not always the latest.
    Fog LastOpenFog() const { return last_open_; }

    Fog GetDef(BoardPosition center) const;  // while it lies there
    std::optional<BoardPosition> GetFogPositionByUid(std::string_view uid) const;
    bool IsFogCleared(std::string_view uid) const { return !GetFogPositionByUid(uid); }  // so is a fog that never was
    void RemoveFog(BoardPosition center);

    // What the player must have done before a fog can be paid for.
    bool IsLevelReached(const FogDef& fog) const;
    bool IsPieceReached(const FogDef& fog) const;
    std::string WhatItWaitsFor(const FogDef& fog) const;  // in words; empty when lamplight is all it takes
    bool RequiredConditionReached(const FogDef& fog) const { return IsLevelReached(fog) && IsPieceReached(fog); }

    void RegisterFogObserver(BoardPosition center, Handle<IFogObserver> piece) { observers_.emplace(center, piece); }
    void UnregisterFogObserver(BoardPosition center);
    Handle<IFogObserver> GetFogObserver(BoardPosition center) const;
    void UpdateFogObserver(int pieceId);  // the first piece of this type was built
    void UpdateObservers();               // all of them
    bool IsHalfDone() const override;     // a fog was paid for and still lies there
    void Finish() override;

    // Which one to point the player to: the cheapest of those that lack least. None while none stands on the board.
    Fog GetNextFog() const;

    // Of all that could be lifted now only one asks whether it shall be: the cheapest, or who was tapped since.
    bool Asks(const Fog& fog);
    void LetAsk(BoardPosition center);
    void UpdateOffers();

    // What the lines between fogs run along.
    std::vector<GridArea> GetFoggedAreas() const;

    bool CanAnyBeLifted(int lamplight) const;  // if she had so much

    // Moves the camera to the cheapest fog that the player could lift now. One that was shown before counts only when
    // asked for.
    void Focus(bool isShownIgnore);
    static int ConvertFogIdToInt(std::string_view id);  // 12 for "Fog 12_1", as reports name it

    // Tells of fogs that have come within reach since the last call; the first call after loading only looks around.
    void UpdateUnlockedStates();
    Signal<const FogDef&> OnUnlocked, OnCleared;

private:
    void OnPieceBuilt(int pieceId);
    void OnDeal(const Deal& deal);
    bool CanBeLifted(BoardPosition center, const FogDef& fog, int lamplight) const;
    bool CanBeLifted(BoardPosition center, const FogDef& fog) const;  // with what she has
    FogsByCenter OnBoard() const;
    std::vector<Fog> GetUnlockedFogDefs() const;
    bool loaded_ = false;
    std::vector<Fog> fogs_;
    FogsByCenter visible_, cleared_;
    Fog last_open_, asks_;
    OrderedMap<BoardPosition, Handle<IFogObserver>> observers_;
    std::optional<std::vector<Fog>> unlocked_;
    std::vector<Fog> shown_;
};
