// Reports on how the game is played. publisher/analytics.h sends them; until it is installed, they are ignored.
#pragma once
#include "core/currency_pair.h"
#include "core/service.h"

class IAnalyticsManager : public Object {
public:
    virtual void SendPurchase(std::string_view /*location*/, std::string_view /*reason*/,
                              const std::vector<CurrencyPair>& /*spent*/,
                              const std::vector<CurrencyPair>& /*collected*/) {}
    virtual void SendWindowOpened(std::string_view /*window*/) {}  // A button of the main screen opened a window.
    virtual void SendQuestListScroll() {}
    virtual void SendQuest(std::string_view /*quest*/, bool /*done*/) {}  // `done`: false when a quest begins.
    virtual void SendLevelReached(int /*level*/) {}
    // `cleared`: true when the player clears a fog, false when a fog can be cleared from now on.
    virtual void SendFog(std::string_view /*uid*/, bool /*cleared*/) {}
    virtual void SendMistCleared(std::string_view /*uid*/) {}
    // The player has found a piece of this type for the first time.
    virtual void SendFound(std::string_view /*piece*/, bool /*islander*/) {}
    // `appears`: false when the player catches a firefly.
    virtual void SendFirefly(std::string_view /*kind*/, bool /*appears*/) {}
    virtual void SendAd(std::string_view /*place*/) {}      // A video ad is offered.
    virtual void SendAdSeen(std::string_view /*place*/) {}  // The ad was watched to the end.
    // `picked`: the index of the chosen gift, -1 if the player chose none.
    virtual void SendFireflyAd(const std::vector<CurrencyPair>& /*gifts*/, int /*picked*/) {}
    virtual void SendRemoverUse(std::string_view /*piece*/) {}
    // Call when something isn't possible because the board is full. Ignored on event islands.
    virtual void SendNoSpace() {}
    // A red-cap has helped at a building site.
    struct HelperUse {
        std::string_view Piece;  // The piece type that is being built.
        // `Dragged`: the player dragged the red-cap to the site. `Depleted`: the red-cap is used up.
        bool Dragged, Depleted;
        // In seconds: the whole building time, and what is left of it after the red-cap's help, rounded up.
        int Duration, Left;
    };
    virtual void SendUseRedWorkerEvent(const HelperUse& /*use*/) {}
    virtual void SendDailyRewardClaim(int /*day*/) {}
    virtual void SendSessionEnd() {}  // The game goes to the background.
    virtual void SendEventStageClaim(std::string_view /*event*/, int /*stage*/) {}
    virtual void SendTutorialStartStepEvent(std::string_view /*step*/) {}
    // `seconds`: how long the step was shown. 0 if it never was.
    virtual void SendTutorialEndStepEvent(std::string_view /*step*/, int /*seconds*/) {}
};

// Current() is never null: without a manager, it creates one that ignores all reports.
class AnalyticsService : public QvService<IAnalyticsManager> {
public:
    static Handle<IAnalyticsManager> Current() {
        if (!QvService::Current()) SetManager(New<IAnalyticsManager>());
        return QvService::Current();
    }
};
