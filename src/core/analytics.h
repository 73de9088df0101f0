// What the game reports about how it is played. Nothing is sent until a publisher's client is installed.
#pragma once
#include "core/currency_pair.h"
#include "core/service.h"

class IAnalyticsManager : public Object {
public:
    virtual void SendPurchase(std::string_view location, std::string_view reason,
                              const std::vector<CurrencyPair>& spent, const std::vector<CurrencyPair>& collected) = 0;
    virtual void SendWindowOpened(std::string_view /*window*/) {}  // from the main screen
    virtual void SendQuestListScroll() {}
    virtual void SendQuest(std::string_view /*quest*/, bool /*done*/) {}  // or it begins
    virtual void SendLevelReached(int /*level*/) {}
    virtual void SendFog(std::string_view /*uid*/, bool /*cleared*/) {}  // or it has come within reach
    virtual void SendMistCleared(std::string_view /*uid*/) {}
    virtual void SendFound(std::string_view /*piece*/, bool /*islander*/) {}                   // the first one ever
    virtual void SendFirefly(std::string_view /*kind*/, bool /*appears*/) {}                   // or is caught
    virtual void SendAd(std::string_view /*place*/) {}                                         // a video is offered
    virtual void SendFireflyAd(const std::vector<CurrencyPair>& /*gifts*/, int /*picked*/) {}  // -1: none of them
    virtual void SendRemoverUse(std::string_view /*piece*/) {}
    virtual void SendNoSpace() {}  // nothing more fits the board; to be counted on the home island only
    virtual void SendTutorialStartStepEvent(std::string_view /*step*/) {}
    virtual void SendTutorialEndStepEvent(std::string_view /*step*/, int /*seconds*/) {}  // 0: it was never shown
};
class AnalyticsService : public QvService<IAnalyticsManager> {};
