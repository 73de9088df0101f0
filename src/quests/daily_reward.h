// A gift for each day on which the player comes back. Not in use yet: this manager isn't part of the game data, and its
// save isn't part of the profile.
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
    std::string Serialize() const;  // For example "1;2;1766484000".
    bool Deserialize(std::string_view text);
};
struct DailyRewardSaveComponent : SavedPart<DailyRewardSaveComponent> {
    DailyRewardSaveItem Data;
    void Describe(Members& m) override { m("Data", Data); }
};

class DailyRewardDataManager : public Component<DailyRewardDataManager, DataManager> {
public:
    std::vector<DailyRewardDef> Defs;  // One for each day. After the last one, the first one follows.
    int Day = 0;
    bool IsActivated = false;  // True once the player has claimed a gift.
    Handle<TimerComponent> Timer;

    void Reload() override;
    // Continues the current day. If no gift was claimed yet, offers the first one as soon as the story is far enough.
    void Start();
    void ClaimCurrentDay();
    void ShowWindow();

    // Returns the start time for the timer of a day that begins at `now`. The day ends at midnight, but lasts at least
    // one hour. Because the timer always runs for 24 hours, its start time may be in the past.
    static DateTime StartOfDay(DateTime now);

private:
    void StartTimer(DateTime start);
    void Begin();
    Connection quests_;
};

struct DailyRewards {  // Content of DailyRewardWindow.
    static constexpr auto kWindow = "DailyRewardWindow";
    std::vector<DailyRewardDef> Defs = {};
    int Day = 0;
};
