// The fogs of the played island: those that are still on the board, and those that the player has cleared.
#pragma once
#include "core/game_data.h"
#include "core/half_done.h"
#include "fields/island_def.h"
#include "render/grid_outline.h"

struct Deal;

// A fog piece on the board, see FogObserver.
class IFogObserver {
public:
    virtual ~IFogObserver() = default;
    virtual bool CanBeReached() const = 0;  // True if a path leads to the fog.
    // Updates padlocks and price. Call when one of the fog's conditions may have changed.
    virtual void UpdateResource(int offset) = 0;
    virtual void UpdateOffer() {}  // Updates the price bar. Call when the player's lamplight has changed.
    virtual bool CanBeCleared() const { return false; }
    // True if a path leads to the fog, or if the fog's level and piece are reached. Other fogs have no outline and
    // don't light up when tapped.
    virtual bool IsActive() const { return false; }
    virtual bool IsOpening() const { return false; }  // True if the fog is paid, but still on the board.
    virtual void Open() {}
};

class FogsDataManager : public Component<FogsDataManager, DataManager>, public IHalfDone {
public:
    using Fog = std::shared_ptr<const FogDef>;
    using FogsByCenter = OrderedMap<BoardPosition, Fog>;

    void OnRegisterEntity(ECSEntity& entity) override;
    void Reload() override;
    bool IsLoaded() const { return loaded_; }  // False if the table is missing or invalid. The game can't start then.

    const std::vector<Fog>& Fogs() const { return fogs_; }  // All fogs, in the order of the table.
    const FogsByCenter& VisibleFogPositions() const { return visible_; }
    // In this order: fogs cleared before the island was loaded, as in the table; then fogs cleared since.
    const FogsByCenter& ClearedFogPositions() const { return cleared_; }
    // The fog that was cleared last. Null if none. After loading: the last one in the save, which isn't always the
    // latest.
    Fog LastOpenFog() const { return last_open_; }

    Fog GetDef(BoardPosition center) const;  // Null if there is no such fog, or if it is cleared.
    std::optional<BoardPosition> GetFogPositionByUid(std::string_view uid) const;
    // True if the fog is cleared, or if there is no such fog.
    bool IsFogCleared(std::string_view uid) const { return !GetFogPositionByUid(uid); }
    void RemoveFog(BoardPosition center);

    // The conditions for clearing a fog, apart from its price.
    bool IsLevelReached(const FogDef& fog) const;
    bool IsPieceReached(const FogDef& fog) const;
    // Message for the player about the first missing condition. Empty if none is missing. Ignores price and path.
    std::string MissingConditionText(const FogDef& fog) const;
    bool RequiredConditionReached(const FogDef& fog) const { return IsLevelReached(fog) && IsPieceReached(fog); }

    void RegisterFogObserver(BoardPosition center, Handle<IFogObserver> piece) { observers_.emplace(center, piece); }
    void UnregisterFogObserver(BoardPosition center);
    Handle<IFogObserver> GetFogObserver(BoardPosition center) const;
    // Updates the fogs that require this type of piece. Call when the player gets a piece of this type for the first
    // time.
    void UpdateFogObserver(int pieceId);
    void UpdateObservers();            // Updates all fogs.
    bool IsHalfDone() const override;  // True if a paid fog is still on the board.
    void Finish() override;

    // Returns the fog that the player should clear next. Null if there is none.
    // If a path leads to any fog: the cheapest fog whose conditions are all met. If there is none, the cheapest that
    // lacks only the level, or else the cheapest that lacks only the piece.
    // If no path leads to any fog: the cheapest of all.
    Fog GetNextFog() const;

    // Only one fog at a time asks the player whether to clear it: the cheapest that they can clear now, or the one that
    // they tapped last. Returns true if `fog` is this one.
    bool IsAskedAbout(const Fog& fog);
    // Makes another fog ask the player, if they can clear it now.
    void AskAbout(BoardPosition center);
    void UpdateOffers();

    // For FogOutline: the fogs that get a line around them, and the open areas, which get none.
    std::vector<GridArea> GetFoggedAreas() const;

    // True if this amount of lamplight would be enough to clear a fog.
    bool CanAnyBeLifted(int lamplight) const;

    // Moves the camera to the cheapest fog that the player can clear now. `isShownIgnore` false: only to a fog that
    // this function hasn't shown before.
    void Focus(bool isShownIgnore);
    // The number of a fog for reports: 12 for "Fog 12_1".
    static int ConvertFogIdToInt(std::string_view id);

    // Raises OnUnlocked for each fog whose conditions have been met since the last call. The first call after loading
    // only stores the current state.
    void UpdateUnlockedStates();
    Signal<const FogDef&> OnUnlocked, OnCleared;

private:
    void OnPieceBuilt(int pieceId);
    void OnDeal(const Deal& deal);
    bool CanBeLifted(BoardPosition center, const FogDef& fog, int lamplight) const;
    bool CanBeLifted(BoardPosition center, const FogDef& fog) const;  // With the player's current lamplight.
    FogsByCenter OnBoard() const;
    std::vector<Fog> GetUnlockedFogDefs() const;
    bool loaded_ = false;
    std::vector<Fog> fogs_;
    FogsByCenter visible_, cleared_;
    Fog last_open_, asking_fog_;
    OrderedMap<BoardPosition, Handle<IFogObserver>> observers_;
    std::optional<std::vector<Fog>> unlocked_;
    std::vector<Fog> shown_;
};
