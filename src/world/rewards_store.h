// Pieces that a piece will hand out: what a tree leaves, a chest holds, a bed bears. They wait under a bubble until the
// player takes them, and jump onto free cells around it. What finds no room stays, and so does its bubble.
#pragma once
#include "core/entity.h"
#include "engine/base/ordered_map.h"
#include "fields/field_def.h"
#include "pieces/matchable_piece.h"

class RewardsBubbleView;

class IRewardsSource {  // who fills a store: a component of the same piece
public:
    using Pieces = OrderedMap<int, int>;  // how many of each type; the first one is shown
    virtual ~IRewardsSource() = default;
    virtual Pieces GetRewards() = 0;  // asked once, when the store is opened
    virtual void OnRewardsPlaced(const std::vector<BoardPosition>& /*where*/) {}  // some are on their way
    virtual void OnRewardsDropped(bool /*all*/) {}                                // and have landed
};

class RewardsStoreComponent : public Component<RewardsStoreComponent>, public ISavedPart {
public:
    using Pieces = IRewardsSource::Pieces;
    explicit RewardsStoreComponent(Handle<IRewardsSource> source, bool isTargetReplace = false)
        : IsTargetReplace(isTargetReplace), source_(source) {}

    bool IsTargetReplace;  // they take the place of the piece itself

    bool IsComplete() const { return is_complete_; }  // they are ready, and shown
    bool IsScatter() const { return is_scatter_; }    // they are on their way
    bool IsRewardInit() const { return bool(rewards_); }
    bool IsHighlight() const;  // some have been taken
    const Pieces& Rewards() const;
    std::string Icon() const;  // the name of the piece that the bubble shows

    void InitRewards(std::optional<Pieces> value = {});  // unless there are any; without a value from the source
    void MakeReady();  // without a word: Drop comes next, and who leaves before finds them under a bubble
    void ShowBubble();
    void GetInBubble();            // the player takes them
    void Drop(bool isOpenBubble);  // at once, or when there is no room as a bubble
    void FullDrop();               // all at once or none

    void AddUnique(int type);  // one of these comes first, unless there is one
    void RemoveByType(int type);
    void Replace(int from, int to);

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
    int default_amount_ = 0;  // when it was filled
    int next_ = 0;            // the type on the bubble
    bool is_complete_ = false, is_scatter_ = false;
};

// Merges while its store is unopened or empty: what waits there would be gone.
class MatchableStoreComponent : public MatchablePieceComponent {
public:
    void OnRegisterEntity(ECSEntity& piece) override;
    bool IsMatchable() const override;

private:
    Handle<ECSEntity> piece_;
};
