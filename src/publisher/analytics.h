// Sends reports on how the game is played to the publisher (reporting.h). Each report contains an event and facts about
// the player (player_facts.h). If a report can't be sent, it is dropped without an error.
#pragma once
#include "core/analytics.h"
#include "engine/base/json_fwd.h"

class TarnwickAnalyticsManager : public IAnalyticsManager {
public:
    TarnwickAnalyticsManager();
    bool IsEnabled = true;

    void SendPurchase(std::string_view location, std::string_view reason, const std::vector<CurrencyPair>& spent,
                      const std::vector<CurrencyPair>& collected) override;
    void SendWindowOpened(std::string_view window) override;
    void SendQuestListScroll() override;
    void SendQuest(std::string_view quest, bool done) override;
    void SendLevelReached(int level) override;
    void SendFog(std::string_view uid, bool cleared) override;
    void SendMistCleared(std::string_view uid) override;
    void SendFound(std::string_view piece, bool islander) override;
    void SendFirefly(std::string_view kind, bool appears) override;
    void SendAd(std::string_view place) override;
    void SendAdSeen(std::string_view place) override;
    void SendFireflyAd(const std::vector<CurrencyPair>& gifts, int picked) override;
    void SendRemoverUse(std::string_view piece) override;
    void SendNoSpace() override;
    void SendUseRedWorkerEvent(const HelperUse& use) override;
    void SendDailyRewardClaim(int day) override;
    void SendEventStageClaim(std::string_view event, int stage) override;
    void SendTutorialStartStepEvent(std::string_view step) override;
    void SendTutorialEndStepEvent(std::string_view step, int seconds) override;
    void SendSessionEnd() override;

private:
    struct Report {
        std::string Kind, Name;
        std::string Type = {}, Action = {};  // Empty: not sent.
    };
    void Event(Report report, const Json& more, bool all_facts = true) const;
    std::int64_t last_no_space_report_ = 0;  // In Unix seconds.
};
