// Facts about the player's account: since when, how long played, what was bought for money, how well merges go.
#pragma once
#include "core/entity.h"
#include "profile/matches_counter.h"
#include "profile/save_component.h"

// Counts the time that the player spends in the game, in whole minutes. It stands still until Run().
class PlaytimeCalculation {
public:
    explicit PlaytimeCalculation(std::int64_t minutes = 0) : minutes_(minutes) {}
    std::int64_t PlayTime() const;
    void Run();
    void Pause();  // what is more than a whole minute is lost

private:
    std::int64_t minutes_, since_ = 0;  // since: by a clock that nobody can set
    bool is_paused_ = true;
};

class BaseInformationSaveComponent : public Component<BaseInformationSaveComponent>,
                                     public IECSSerializeable,
                                     public IProfileSaveComponent {
public:
    BaseInformationSaveComponent();

    std::int64_t CreationTimestamp;    // Unix seconds, as all times here
    std::int64_t UpdateTimestamp = 0;  // when it was last brought to a newer form
    bool IsCheatMode = false;          // a developer's switch was used
    bool IsPayer = false;
    std::vector<std::string> IapsList;  // products bought for money, in order
    std::int64_t LastIapTime = 0;
    std::shared_ptr<::MatchesCounter> MatchesCounter = New<::MatchesCounter>();
    ::PlaytimeCalculation PlaytimeCalculation;

    void AddPurchase(std::string_view storeId);
    static std::string CutStoreId(std::string_view storeId);  // without what all products of a store begin with

    void Describe(Members& m) override;
    void Collect() override { play_time_ = PlaytimeCalculation.PlayTime(); }

private:
    std::int64_t play_time_ = 0;  // as saved last
};
