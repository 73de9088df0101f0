// A letter to the player, as the publisher's service sends it and as the game keeps it: words in her language, perhaps
// a present or a link, and how far she has come with it.
#pragma once
#include <tl/expected.hpp>
#include "core/currency_pair.h"
#include "engine/base/object.h"
#include "engine/base/ordered_map.h"

enum class WickeryMessageState { Unknown, New, Viewed, Consumed };        // only moves on; saved by its number
enum class WickeryActionType { Unknown, Info, Gift, ExternalUrl, Wish };  // of a friend
enum class KindOfMessage { Segmented, Direct };                           // to many players, or to her alone

struct GiftItem;

struct WickeryMessageSaveItem {
    std::string Id;
    int ProviderId = 1;
    WickeryMessageState State = WickeryMessageState::New;
    std::int64_t ReceivedTimestamp = 0, ViewedTimestamp = 0;  // unix seconds
    // Under which id she took its present, and how long the letter is sent. The publisher knows a guest who signs in by
    // another id then, and sends it to her once more.
    std::string TakenBy;
    std::int64_t TakenUntil = 0;
    std::string Serialize() const;  // "Id;Provider;State;Received;Viewed", and perhaps ";TakenUntil;TakenBy"
    bool Deserialize(std::string_view text);
};

struct WickeryMessageDef : Object, WickeryMessageSaveItem {
    using WickeryMessageSaveItem::Id;
    struct Action {  // what the service wants to hear of
        std::string id, type;
    };
    struct Content {
        std::string languageCode, header, body, cta;
    };
    WickeryActionType ActionType = WickeryActionType::Info;
    std::vector<Action> messageActions;
    std::vector<Content> messageContents;
    OrderedMap<std::string, std::string> assets, urls;  // addresses by their id; of the link, by language
    std::vector<CurrencyPair> Gift;
    std::shared_ptr<const GiftItem> FromFriend;  // none: from the publisher
    std::int64_t endTimestamp = 0;               // unix milliseconds
    std::string rawjson;                         // the whole of it, for reports

    bool Timer = false;                        // shows how long it stays
    bool AllowNonLocalized = false;            // English will do
    std::vector<std::string> TargetVersions;   // of the game; none: any
    std::vector<int> RequireCompleteTutorial;  // lessons
    std::string SenderIco, Image;              // an icon's id or an address, "": none

    // Or why the game has no use for it.
    static tl::expected<std::shared_ptr<WickeryMessageDef>, std::string> Create(const Json& message);

    bool IsUnread() const { return State == WickeryMessageState::New; }
    KindOfMessage GetKindOfMessage() const { return KindOfMessage{Id.starts_with("dm-")}; }
    bool HasCallToAction() const;            // it is there for more than to be read
    std::string GetLocalizedHeader() const;  // each "" where there is none for this player
    std::string GetLocalizedBody() const;
    std::string GetLocalizedCTA() const;
    std::string GetUrl() const;
    static std::string GetIsoLocale();

private:
    const Content* InLanguage(std::string_view language) const;
    const Content* Mine() const;
    std::string ReadActions(const Json& actions);  // what is wrong with them
    std::string ReadCallToAction(const std::string& type, const Json& action);
    void ParseCustomPayloadOpen(const Json& payload);
    std::string Picture(const Json& name) const;
};
