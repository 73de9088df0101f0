// The rewards store of a piece: the pieces that a tree, a chest or a bed gives to the player. When they are ready, a
// bubble appears above the piece. When the player taps the bubble, the rewards jump onto free cells nearby. Rewards
// that find no room stay in the store, and the bubble appears again.
#pragma once
#include "core/entity.h"
#include "engine/base/ordered_map.h"
#include "fields/field_def.h"
#include "pieces/matchable_piece.h"

class RewardsBubbleView;

// Fills a store. Implemented by a component of the same piece.
class IRewardsSource {
public:
    using Pieces = OrderedMap<int, int>;  // Number of pieces of each type. The bubble shows the first type.
    virtual ~IRewardsSource() = default;
    virtual Pieces GetRewards() = 0;  // Called once each time the store is filled.
    // Called when rewards start to fly. `where`: the cells where they will land.
    virtual void OnRewardsPlaced(const std::vector<BoardPosition>& /*where*/) {}
    // Called when rewards have landed. `all`: true if the store is empty now.
    virtual void OnRewardsDropped(bool /*all*/) {}
};

class RewardsStoreComponent : public Component<RewardsStoreComponent>, public ISavedPart {
public:
    using Pieces = IRewardsSource::Pieces;
    explicit RewardsStoreComponent(Handle<IRewardsSource> source, bool isTargetReplace = false)
        : IsTargetReplace(isTargetReplace), source_(source) {}

    bool IsTargetReplace;  // True if the piece is removed and rewards take its place.

    bool IsComplete() const { return is_complete_; }  // True if rewards are ready or flying.
    bool IsScatter() const { return is_scatter_; }    // True while rewards are flying.
    bool IsRewardInit() const { return bool(rewards_); }
    bool IsHighlight() const;  // True if only some of the rewards were taken. The bubble is then red.
    const Pieces& Rewards() const;
    std::string Icon() const;  // Name of the piece type that the bubble shows.

    // Fills the store if it isn't filled yet: with `value`, or with rewards from the source.
    void InitRewards(std::optional<Pieces> value = {});
    // Fills the store without showing the bubble. Call if Drop() follows later: if the game is closed in between, the
    // bubble appears after loading.
    void MakeReady();
    void ShowBubble();
    // Throws the rewards out. Call when the player taps the piece. If there is no room for any reward, shows an error.
    void GetInBubble();
    // Throws the rewards out. If there is no room for any reward, shows the bubble if `isOpenBubble` is true, otherwise
    // does nothing.
    void Drop(bool isOpenBubble);
    void FullDrop();  // If there is room for all rewards, throws them out. Otherwise, shows an error.

    // Adds a piece of this type as the first reward. No effect if the store is empty or already contains this type.
    void AddUnique(int type);
    void RemoveByType(int type);
    void Replace(int from, int to);

    // Restores the rewards from the island's save. Call when the piece is added to the board.
    void InitInSave(BoardPosition position);
    void SaveTo(FieldDefComponent& save) const override;
    void OnRegisterEntity(ECSEntity& piece) override;

private:
    bool HasRoom(bool forAll, bool isShowError);
    void UpdateView(bool isShow);
    void Scatter();
    void OnLanded(const Pieces& left);
    void Refresh();

    Handle<Piece> context_;
    Handle<IRewardsSource> source_;
    std::optional<Pieces> rewards_;
    int initial_amount_ = 0;
    int shown_type_ = 0;
    bool is_complete_ = false, is_scatter_ = false;
};

// Prevents merges of chests and other pieces with a store while their rewards are ready: the rewards would be lost.
class MatchableStoreComponent : public MatchablePieceComponent {
public:
    void OnRegisterEntity(ECSEntity& piece) override;
    bool IsMatchable() const override;

private:
    Handle<ECSEntity> piece_;
};
