// Codes for presents, which come as links: ".../promocode?name=WREN". The service of promo codes says once what the
// code is worth to this player. From then on the present is hers: it is kept with the link, waits for the home island
// and the first lessons, and is granted as she closes the window that shows it.
//
// Until the service answers the link stays, and the game asks again at its next start and when the internet is back. It
// asks under the same number then: the service may have counted the code already, and its answer was lost on the way.
#pragma once
#include "core/currency_pair.h"
#include "core/internet_monitor.h"
#include "engine/system/http.h"
#include "live/deep_links.h"

enum class PromoCodeValidationStatus {
    Ok = 0,
    ConnectionError = 1,
    AccessDenied = 2,
    PromoCodeNotExists = 3,
    BadPayload = 4,  // it brings nothing
    NewPlayersOnly = 5,
    WrongClientVersion = 6,
    PromoCodeCantBeUsed = 20,
    BadRedemptionInterval = 21,
    MaxRedemptionReached = 22,
    UserLimitReached = 23,
    Expired = 24,
    NotStarted = 25,
    Unknown = 666
};

struct PromoCodeModel {  // what its window shows
    static constexpr auto kWindow = "PromoCodeWindow";
    static constexpr bool kWaits = true;
    std::string Title, Message;
    std::string Icon;  // a picture's name
    std::string Link;
    std::vector<CurrencyPair> Reward;  // none: it tells why there is no present, or not yet
};

class DeepLinkPromoCodeHandler : public DeepLinkHandler {
public:
    enum Flags {  // kept with the link
        FLAG_VALID = 1,
        FLAG_FIELD_NOTIFIED = 2,
        FLAG_TUTORIAL_NOTIFIED = 4,
        FLAG_NO_ANSWER_NOTIFIED = 8  // what is tried from then on, is tried in silence
    };

    bool CanHandle(const DeferredLink& link) const override;
    bool CanExecute(const DeferredLink& link) const override;
    void Execute(DeferredLink& link) override;
    bool GoesAlong(const DeferredLink& link) const override;  // unless it is a present that an island has kept

    static Signal<const DeferredLink&> OnValidationComplete;  // a present may wait now

    static std::vector<CurrencyPair> GetReward(std::string_view payload);  // only what the game knows
    static PromoCodeValidationStatus Classify(const HttpAnswer& answer);
    // None without a server, a player's id, or for a code that is none.
    static std::optional<HttpRequest> Request(std::string_view code, std::string_view player, const std::string& id);

private:
    struct Question {
        std::string link, player;
        bool again, aloud;  // after no answer; she is waiting for this one
    };
    void Validate(const std::string& link, bool once_more = false);  // under another number
    void OnAnswer(const Question& question, const HttpAnswer& answer);
    void Handle(const std::string& link, PromoCodeValidationStatus status);
    void Keep(DeferredLink& link, const char* why = "common.message.no.internet.message");  // she is told once
    void AskAgain(InternetConnectionState state);
    void Provide(DeferredLink& link, bool at_once);
    void Notify(const std::string& link, const char* message, const char* icon, bool at_once);
    std::vector<std::string> asked_;  // links whose answer is on its way
    Connection internet_;
};
