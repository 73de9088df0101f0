// A present for each day on which the player comes back. The game doesn't give any yet: nobody adds this manager to the
// game data, nor its save to the profile.
#pragma once
#include "core/timer.h"
#include "profile/saved_part.h"
#include "quests/quests_data_manager.h"

struct DailyRewardDef {
    std::string Uid, Icon;
    std::vector<CurrencyPair> Rewards;
    void Describe(Members& m) { m("Uid", Uid)("Icon", Icon)("Rewards", Rewards); }
};

struct DailyRewardSaveItem {
    bool IsActivated = false;
    int Day = 0;
    std::int64_t TimerStart = 0;
    std::string Serialize() const;  // "1;2;1766484000"
    bool Deserialize(std::string_view text);
};
struct DailyRewardSaveComponent : SavedPart<DailyRewardSaveComponent> {
    DailyRewardSaveItem Data;
    void Describe(Members& m) override { m("Data", Data); }
};

class DailyRewardDataManager : public Component<DailyRewardDataManager, DataManager> {
public:
    std::vector<DailyRewardDef> Defs;  // the first day first; after the last one it begins again
    int Day = 0;
    bool IsActivated = false;  // a day was claimed
    Handle<TimerComponent> Timer;

    void Reload() override;
    void Start();  // the day runs; before the first one it waits for the story to come to it
    void ClaimCurrentDay();
    void ShowWindow();

    // When a day begins that is claimed now: it ends at midnight, but not within the hour.
    static DateTime StartOfDay(DateTime now);

private:
    void StartTimer(DateTime start);
    void Begin();
    Connection quests_;
};

struct DailyRewards {  // its window
    static constexpr auto kWindow = "DailyRewardWindow";
    std::vector<DailyRewardDef> Defs = {};
    int Day = 0;
};
