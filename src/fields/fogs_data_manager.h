// The fogs over the island that is played: which still lie there, and which the player has cleared.
#pragma once
#include "core/game_data.h"
#include "fields/island_def.h"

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

private:
    bool loaded_ = false;
    std::vector<Fog> fogs_;
    FogsByCenter visible_, cleared_;
    Fog last_open_;
};
