// Promo codes: links such as "candlewren://promocode?name=WREN" that bring a present. The server of promo codes gives
// each player the present only once, so the game saves the present with the link at once. The player receives it on the
// main island, after the first lessons, by closing the window that shows it.
//
// If the server doesn't respond, the link stays pending, and the request is repeated at the next start or when the
// internet is back. The request keeps its id: if the server has counted the code already, it then sends the present
// again.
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
    BadPayload = 4,  // The response has no reward that can be granted.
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

struct PromoCodeModel {  // The content of PromoCodeWindow.
    static constexpr auto kWindow = "PromoCodeWindow";
    static constexpr bool kQueued = true;
    std::string Title, Message;
    std::string Icon;
    std::string Link;
    // Empty: the window explains why there is no present, or why the player must wait for it.
    std::vector<CurrencyPair> Reward;
};

class DeepLinkPromoCodeHandler : public DeepLinkHandler {
public:
    // Values for DeferredLink::Flags. If FLAG_VALID is set, Payload is the present, otherwise the id of the request.
    // The other flags: the player has been told why the present must wait.
    enum Flags {
        FLAG_VALID = 1,
        FLAG_FIELD_NOTIFIED = 2,
        FLAG_TUTORIAL_NOTIFIED = 4,
        FLAG_NO_ANSWER_NOTIFIED = 8  // If set, retries show no waiting window.
    };

    bool CanHandle(const DeferredLink& link) const override;
    bool CanExecute(const DeferredLink& link) const override;
    void Execute(DeferredLink& link) override;
    // False for presents that were loaded from a save: otherwise another save could get them, too.
    bool StaysForNextSave(const DeferredLink& link) const override;

    // Raised when a present may be waiting: the button to the main island then gets a mark.
    static Signal<const DeferredLink&> OnValidationComplete;

    // Reads the present from a response. Skips rewards that can't be granted.
    static std::vector<CurrencyPair> GetReward(std::string_view payload);
    static PromoCodeValidationStatus Classify(const HttpResponse& answer);
    // Null if there is no server or no player id, or if the code is invalid. `id`: the id of the request.
    static std::optional<HttpRequest> Request(std::string_view code, std::string_view player, const std::string& id);

private:
    struct SentRequest {
        std::string link, player;
        // `is_retry`: an earlier request with the same id got no response.
        bool is_retry, shows_waiting;
    };
    // Sends the code to the server. `once_more`: the server refused the id of the last request, so a new one is used.
    void Validate(const std::string& link, bool once_more = false);
    void OnAnswer(const SentRequest& sent, const HttpResponse& answer);
    void Handle(const std::string& link, PromoCodeValidationStatus status);
    // Keeps the link for a later attempt. Shows the player the text `why`, but only once for each link.
    void Keep(DeferredLink& link, const char* why = "common.message.no.internet.message");
    // Repeats unanswered requests when the internet is back.
    void AskAgain(InternetConnectionState state);
    void Provide(DeferredLink& link, bool at_once);
    void Notify(const std::string& link, const char* message, const char* icon, bool at_once);
    std::vector<std::string> requested_;  // Links whose response hasn't arrived yet.
    Connection internet_;
};
