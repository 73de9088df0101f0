// A letter to the player: its texts in several languages, a present or a link if it has one, and what the player has
// done with it. Only the WickeryMessageSaveItem is saved.
#pragma once
#include <tl/expected.hpp>
#include "core/currency_pair.h"
#include "engine/base/object.h"
#include "engine/base/ordered_map.h"

// What the player has done with a letter, in order of progress. Saved as a number.
enum class WickeryMessageState { Unknown, New, Viewed, Consumed };
// What a letter contains. Wish: a friend asks for a gift.
enum class WickeryActionType { Unknown, Info, Gift, ExternalUrl, Wish };
// Segmented: to many players. Direct: only to this player.
enum class KindOfMessage { Segmented, Direct };

struct GiftItem;

struct WickeryMessageSaveItem {
    std::string Id;
    int ProviderId = 1;
    WickeryMessageState State = WickeryMessageState::New;
    std::int64_t ReceivedTimestamp = 0, ViewedTimestamp = 0;  // In Unix seconds.
    // The id of the player who took the present, and the Unix time until which the service sends the letter. When a
    // guest signs in, their id changes and the service sends the letter again: then TakenBy prevents a second present.
    std::string TakenBy;
    std::int64_t TakenUntil = 0;
    // "Id;Provider;State;Received;Viewed", followed by ";TakenUntil;TakenBy" if the present was taken.
    std::string Serialize() const;
    bool Deserialize(std::string_view text);
};

struct WickeryMessageDef : Object, WickeryMessageSaveItem {
    using WickeryMessageSaveItem::Id;
    // An action of the player that the game reports to the service.
    struct Action {
        std::string id, type;
    };
    struct Content {
        std::string languageCode, header, body, cta;
    };
    WickeryActionType ActionType = WickeryActionType::Info;
    std::vector<Action> messageActions;
    std::vector<Content> messageContents;
    // `assets`: addresses of pictures, by id. `urls`: addresses of the letter's link, by language.
    OrderedMap<std::string, std::string> assets, urls;
    std::vector<CurrencyPair> Gift;
    std::shared_ptr<const GiftItem> FromFriend;  // Null: from the publisher.
    std::int64_t endTimestamp = 0;               // In Unix milliseconds.
    std::string rawjson;                         // The whole letter as JSON, for reports.

    bool Timer = false;  // True if the inbox shows how much time is left.
    // True if the English text may be used when there is none in the player's language.
    bool AllowNonLocalized = false;
    std::vector<std::string> TargetVersions;  // Versions of the game. Empty: all.
    // Lessons that the player must have completed to see the letter.
    std::vector<int> RequireCompleteTutorial;
    // The name of an icon, or an address. Empty: none.
    std::string SenderIco, Image;

    // Returns an error message if the game can't show the letter.
    static tl::expected<std::shared_ptr<WickeryMessageDef>, std::string> Create(const Json& message);

    bool IsUnread() const { return State == WickeryMessageState::New; }
    KindOfMessage GetKindOfMessage() const { return KindOfMessage{Id.starts_with("dm-")}; }
    // True if the letter asks for more than reading it, such as opening a link or taking a present.
    bool HasCallToAction() const;
    // These four methods return an empty string if the letter has nothing in the player's language.
    std::string GetLocalizedHeader() const;
    std::string GetLocalizedBody() const;
    std::string GetLocalizedCTA() const;
    std::string GetUrl() const;
    // The service's code for the player's language, such as "en". Not always the ISO code.
    static std::string GetIsoLocale();

private:
    const Content* InLanguage(std::string_view language) const;
    const Content* Localized() const;
    std::string ReadActions(const Json& actions);  // Returns an error message, or "" on success.
    std::string ReadCallToAction(const std::string& type, const Json& action);
    void ParseCustomPayloadOpen(const Json& payload);
    std::string Picture(const Json& name) const;
};
