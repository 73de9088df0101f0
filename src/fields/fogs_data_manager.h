// The fogs over the island that is played: which still lie there, and which the player has cleared.
#pragma once
#include "core/game_data.h"
#include "fields/island_def.h"

// The piece that stands for a fog on the board.
class IFogObserver {
public:
    virtual ~IFogObserver() = default;
    virtual bool CanBeReached() const = 0;        // a path leads there
    virtual void UpdateResource(int offset) = 0;  // what it waits for has changed
};

class FogsDataManager : public Component<FogsDataManager, DataManager> {
public:
    using Fog = std::shared_ptr<const FogDef>;
    using FogsByCenter = OrderedMap<BoardPosition, Fog>;

    void Reload() override;
    bool IsLoaded() const { return loaded_; }  // otherwise nobody knows where pieces may stand

    const std::vector<Fog>& Fogs() const { return fogs_; }  // all, as the design lists them
    const FogsByCenter& VisibleFogPositions() const { return visible_; }
    const FogsByCenter& ClearedFogPositions() const { return cleared_; }  // in the order in which they were cleared
    Fog LastOpenFog() const { return last_open_; }                        // none before the first

    Fog GetDef(BoardPosition center) const;  // while it lies there
    std::optional<BoardPosition> GetFogPositionByUid(std::string_view uid) const;
    bool IsFogCleared(std::string_view uid) const { return !GetFogPositionByUid(uid); }  // so is a fog that never was
    void RemoveFog(BoardPosition center);

    // What the player must have done before a fog can be paid for.
    bool IsLevelReached(const FogDef& fog) const;
    bool IsPieceReached(const FogDef& fog) const;
    bool RequiredConditionReached(const FogDef& fog) const { return IsLevelReached(fog) && IsPieceReached(fog); }

    void RegisterFogObserver(BoardPosition center, Handle<IFogObserver> piece) { observers_.emplace(center, piece); }
    void UnregisterFogObserver(BoardPosition center);
    Handle<IFogObserver> GetFogObserver(BoardPosition center) const;
    void UpdateFogObserver(int pieceId);  // the first piece of this type was built

    // Which one to point the player to: the cheapest of those that lack least. None while none stands on the board.
    Fog GetNextFog() const;

    // Tells of fogs that have come within reach since the last call; the first call after loading only looks around.
    void UpdateUnlockedStates();
    Signal<const FogDef&> OnUnlocked, OnCleared;

private:
    FogsByCenter OnBoard() const;
    std::vector<Fog> GetUnlockedFogDefs() const;
    bool loaded_ = false;
    std::vector<Fog> fogs_;
    FogsByCenter visible_, cleared_;
    Fog last_open_;
    OrderedMap<BoardPosition, Handle<IFogObserver>> observers_;
    std::optional<std::vector<Fog>> unlocked_;
};
