// Reports on how the game is played. publisher/analytics.h sends them; until it is installed, they are ignored.
#pragma once
#include "core/currency_pair.h"
#include "core/service.h"

class IAnalyticsManager : public Object {
public:
    // Call when the player pays or receives something. `location`: where this happens, such as "screen_daily".
    virtual void SendPurchase(std::string_view /*location*/, std::string_view /*reason*/,
                              const std::vector<CurrencyPair>& /*spent*/,
                              const std::vector<CurrencyPair>& /*collected*/) {}
    // Call when the player opens a window with a button of the main screen.
    virtual void SendWindowOpened(std::string_view /*window*/) {}
    virtual void SendQuestListScroll() {}
    // `done`: true when the player completes the quest, false when the quest begins.
    virtual void SendQuest(std::string_view /*quest*/, bool /*done*/) {}
    virtual void SendLevelReached(int /*level*/) {}
    // `cleared`: true when the player clears a fog, false when a fog can be cleared from now on.
    virtual void SendFog(std::string_view /*uid*/, bool /*cleared*/) {}
    virtual void SendMistCleared(std::string_view /*uid*/) {}
    // Call when the player finds a piece of this type for the first time.
    virtual void SendFound(std::string_view /*piece*/, bool /*islander*/) {}
    // `appears`: true when a firefly appears, false when the player catches it.
    virtual void SendFirefly(std::string_view /*kind*/, bool /*appears*/) {}
    // Call when the game offers a video ad.
    virtual void SendAd(std::string_view /*place*/) {}
    // Call when the player has watched the ad to its end.
    virtual void SendAdSeen(std::string_view /*place*/) {}
    // `picked`: the index of the chosen gift, -1 if the player chose none.
    virtual void SendFireflyAd(const std::vector<CurrencyPair>& /*gifts*/, int /*picked*/) {}
    virtual void SendRemoverUse(std::string_view /*piece*/) {}
    // Call when something isn't possible because the board is full. Ignored on event islands.
    virtual void SendNoSpace() {}
    // A red-cap (a helper who shortens building times) was used at a building site.
    struct HelperUse {
        std::string_view Piece;  // The piece type that is being built.
        // `Dragged`: true if the player dragged the red-cap to the site.
        // `Depleted`: true if the red-cap has no uses left.
        bool Dragged, Depleted;
        // In seconds: the whole building time, and what is left of it after the red-cap's help, rounded up.
        int Duration, Left;
    };
    virtual void SendUseRedWorkerEvent(const HelperUse& /*use*/) {}
    virtual void SendDailyRewardClaim(int /*day*/) {}
    virtual void SendSessionEnd() {}  // Call when the game goes to the background.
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
