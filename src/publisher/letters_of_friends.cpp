// Gifts and wishes from the player's friends (online/social.h), shown as letters in the inbox.
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/game_time.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "engine/base/holds.h"
#include "engine/base/json.h"
#include "engine/system/plain_text.h"
#include "live/presents.h"
#include "online/requests_delivery.h"
#include "online/social.h"
#include "pieces/match_definition.h"
#include "publisher/wickery_provider.h"
#include "ui/message.h"
#include "ui/waiting.h"

namespace {
std::string FriendText(const char* part) {
    return LocalizationService::Get(std::string("window.inbox.friend.") + part);
}

// Replaces '<' in the name of a player: labels would read it as the start of a tag.
std::string Plain(std::string name) {
    std::ranges::replace(name, '<', '(');
    return name;
}

// Returns true if the player can always open, collect, merge or remove such a piece. Pieces that only a wonder takes
// don't count: the wonder may still be under a fog.
bool CanBeUsedUp(int type) {
    using Flag = PieceTypeFilter;
    const auto is_any = [](int piece, Flag flags) {
        return (PieceType::GetDefById(piece).Filter & flags) != Flag::Default;
    };
    if (is_any(type, Flag::Obstacle | Flag::Fake | Flag::Event)) return false;
    if (is_any(type, Flag::Chest | Flag::Resource | Flag::Booster | Flag::OrderPiece | Flag::Removable)) return true;
    const int next = New<MatchDefinitionComponent>()->GetNext(type);
    return next != PieceType::None && !is_any(next, Flag::Multicellular | Flag::Ignore);
}
// The server doesn't check gifts and wishes. Forged ones could fill the island for good, or change levels and prices.
bool IsHarmless(const GiftItem& gift) {
    constexpr int kMostMoney = 1000, kMostPieces = 20;  // Far more than friends send.
    constexpr std::string_view kMoney[]{Currency::Coins, Currency::Crystals, Currency::Energy, Currency::Mana};
    if (Holds(kMoney, gift.ItemType)) return gift.Amount <= kMostMoney;
    return gift.Amount <= kMostPieces && CanBeUsedUp(PieceType::Parse(gift.ItemType));
}

class WickeryDataProviderFriends : public WickeryDataProvider {
public:
    static constexpr int kProvider = 2;
    WickeryDataProviderFriends() : WickeryDataProvider(kProvider) {}
    void RequestData() override {
        RequestsDeliveryService::Current()->PerformRequests();
        SocialService::Current()->GiftGetAsync({this, [this](const GiftGetResponse& gifts) {
                                                    if (!gifts.IsOk()) OnRequestFailed(gifts.Error);
                                                    else if (gifts.Items.empty()) OnReceived({});
                                                    else FindFriends(gifts.Items);
                                                }});
    }
    void ReportMessageAction(const WickeryMessageDef& letter, const std::string&) override {
        RequestsDeliveryService::Current()->AddRequestToQueue(
            {.RequestType = RequestsDeliveryIds::ClaimGift, .RequestData = letter.FromFriend->Id});
        RequestsDeliveryService::Current()->PerformRequests();
    }

private:
    void FindFriends(const std::vector<GiftItem>& gifts) {
        SocialService::Current()->GetFriendsAsync({this, [this, gifts](const GetFriendsResponse& known) {
                                                       Letters letters;
                                                       for (const auto& gift : gifts)
                                                           letters["friend-" + gift.Id] = Write(gift, known.Friends);
                                                       OnReceived(letters);
                                                   }});
    }
    static Letter Write(const GiftItem& gift, const std::vector<SocialUser>& friends) {
        if (!IsHarmless(gift)) return nullptr;
        auto present = Presents::Read({{"reward", {{{"Currency", gift.ItemType}, {"Amount", gift.Amount}}}}});
        if (present.empty() || gift.Id.empty() || gift.Id.find(';') != std::string::npos) return nullptr;
        const auto from = std::ranges::find(friends, gift.SocialIdFrom, &SocialUser::SocialId);
        const bool known = from != friends.end() && !from->Name.empty();
        const std::string name = known ? Plain(from->Name) : FriendText("nobody");
        const std::string kind = gift.IsRequest ? "wish" : "gift";
        const std::string wanted =
            gift.IsRequest ? "\n" + CurrencyText::Of(CurrencyPair{gift.ItemType, gift.Amount}) : "";

        auto letter = New<WickeryMessageDef>();
        letter->Id = "friend-" + gift.Id;
        letter->ProviderId = kProvider;
        letter->FromFriend = std::make_shared<const GiftItem>(gift);
        letter->ActionType = gift.IsRequest ? WickeryActionType::Wish : WickeryActionType::Gift;
        letter->messageActions = {{"take", "PROCESS_PAYLOAD"}};
        letter->messageContents = {{WickeryMessageDef::GetIsoLocale(),
                                    Format(FriendText((kind + ".title").c_str()), name),
                                    Format(FriendText((kind + ".text").c_str()), name) + wanted,
                                    gift.IsRequest ? FriendText("wish.button") : ""}};
        letter->endTimestamp = INT64_MAX;
        letter->SenderIco = known ? from->PhotoUrl : "";
        letter->Image = gift.ItemType;
        if (!gift.IsRequest) letter->Gift = std::move(present);
        return letter;
    }
};
}  // namespace

std::shared_ptr<WickeryDataProvider> LettersOfFriends() { return New<WickeryDataProviderFriends>(); }

void AnswerFriend(const WickeryMessageDef& letter, Later<> on_sent) {
    const auto& wish = *letter.FromFriend;
    Waiting{}.Show();
    const auto answered = Always{[on_sent](const GiftSendResponse& sent) {
        Waiting::Hide();
        if (!sent.IsOk()) return sent.Tell();
        const auto became = sent.Items.empty() ? GiftSendStatus::Error : sent.Items.front().Status;
        if (became == GiftSendStatus::Error) return SocialResponse{SocialCode::Error}.Tell();
        if (became == GiftSendStatus::Cooldown)
            return Message::Tell(LocalizationService::Get("common.message.forbidden"));
        on_sent();
        Message::Tell(FriendText("sent"));
    }};
    SocialService::Current()->GiftSendAsync({{.SocialIdTo = wish.SocialIdFrom,
                                              .ItemType = wish.ItemType,
                                              .Amount = wish.Amount,
                                              .RequestId = wish.IsRequest ? ReadInt(wish.Id).value_or(0) : 0}},
                                            {.Message = FriendText("message"), .To = {wish.SocialIdFrom}}, answered);
}
