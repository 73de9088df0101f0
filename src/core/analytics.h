// What the game reports about how it is played (publisher/analytics.h).
#pragma once
#include "core/currency_pair.h"
#include "core/service.h"

class IAnalyticsManager : public Object {
public:
    virtual void SendPurchase(std::string_view /*location*/, std::string_view /*reason*/,
                              const std::vector<CurrencyPair>& /*spent*/,
                              const std::vector<CurrencyPair>& /*collected*/) {}
    virtual void SendWindowOpened(std::string_view /*window*/) {}  // from the main screen
    virtual void SendQuestListScroll() {}
    virtual void SendQuest(std::string_view /*quest*/, bool /*done*/) {}  // or it begins
    virtual void SendLevelReached(int /*level*/) {}
    virtual void SendFog(std::string_view /*uid*/, bool /*cleared*/) {}  // or it has come within reach
    virtual void SendMistCleared(std::string_view /*uid*/) {}
    virtual void SendFound(std::string_view /*piece*/, bool /*islander*/) {}                   // the first one ever
    virtual void SendFirefly(std::string_view /*kind*/, bool /*appears*/) {}                   // or is caught
    virtual void SendAd(std::string_view /*place*/) {}                                         // a video is offered
    virtual void SendAdSeen(std::string_view /*place*/) {}                                     // to its end
    virtual void SendFireflyAd(const std::vector<CurrencyPair>& /*gifts*/, int /*picked*/) {}  // -1: none of them
    virtual void SendRemoverUse(std::string_view /*piece*/) {}
    virtual void SendNoSpace() {}  // nothing more fits the board; to be counted on the home island only
    struct HelperUse {
        std::string_view Piece;  // that he works on
        bool Dragged, Depleted;
        int Duration, Left;  // seconds that it takes, and that are left of them, with the one that runs
    };
    virtual void SendUseRedWorkerEvent(const HelperUse& /*use*/) {}
    virtual void SendDailyRewardClaim(int /*day*/) {}
    virtual void SendSessionEnd() {}  // the player leaves for now
    virtual void SendEventStageClaim(std::string_view /*event*/, int /*stage*/) {}
    virtual void SendTutorialStartStepEvent(std::string_view /*step*/) {}
    virtual void SendTutorialEndStepEvent(std::string_view /*step*/, int /*seconds*/) {}  // 0: it was never shown
};

// Answers always: where nobody counts, somebody listens and forgets.
class AnalyticsService : public QvService<IAnalyticsManager> {
public:
    static Handle<IAnalyticsManager> Current() {
        if (!QvService::Current()) SetManager(New<IAnalyticsManager>());
        return QvService::Current();
    }
};
