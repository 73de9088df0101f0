// General facts about the player: start date, play time, purchases for real money, merges.
#pragma once
#include "core/entity.h"
#include "profile/matches_counter.h"
#include "profile/save_component.h"

// Counts the time that the player spends in the game, in whole minutes. Begins paused: call Run().
class PlaytimeCalculation {
public:
    explicit PlaytimeCalculation(std::int64_t minutes = 0) : minutes_(minutes) {}
    std::int64_t PlayTime() const;
    void Run();
    void Pause();  // Drops the seconds of an unfinished minute.

private:
    // `since_`: start of the current run, in milliseconds of Clock::RealNow().
    std::int64_t minutes_, since_ = 0;
    bool is_paused_ = true;
};

class BaseInformationSaveComponent : public Component<BaseInformationSaveComponent>,
                                     public IECSSerializeable,
                                     public IProfileSaveComponent {
public:
    BaseInformationSaveComponent();

    std::int64_t CreationTimestamp;    // Unix time in seconds, like all times here.
    std::int64_t UpdateTimestamp = 0;  // Time of the last migration to a newer save format.
    bool IsCheatMode = false;          // True if the player has opened the developer tools.
    bool IsPayer = false;
    std::vector<std::string> IapsList;  // Products bought for real money, oldest first.
    std::int64_t LastIapTime = 0;
    std::shared_ptr<::MatchesCounter> MatchesCounter = New<::MatchesCounter>();
    ::PlaytimeCalculation PlaytimeCalculation;

    void AddPurchase(std::string_view storeId);
    // Removes the prefix that all products of a store have.
    static std::string CutStoreId(std::string_view storeId);

    void Describe(Members& m) override;
    void Collect() override { play_time_ = PlaytimeCalculation.PlayTime(); }

private:
    std::int64_t play_time_ = 0;  // In minutes, as last loaded or saved.
};
