#include "trade/market.h"
#include <algorithm>
#include "board/board_events.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/localization.h"
#include "pieces/pieces_data_manager.h"
#include "profile/field_names.h"
#include "progress/characters.h"
#include "progress/levels.h"
#include "trade/market_choice.h"
#include "trade/market_save.h"
#include "trade/reward_pieces.h"
#include "world/treasures/chest.h"

using enum MarketItemState;

namespace {
int PlayerLevel() {
    const auto levels = GameData<LevelsDataManager>();
    return levels ? levels->Level() : 0;
}
}  // namespace

std::string_view FieldOf(MarketGameType island) {
    const auto place = static_cast<std::size_t>(island) - 1;
    return place < GameFieldNames::All.size() ? GameFieldNames::All[place] : GameFieldNames::MAIN_FIELD_NAME;
}

void MarketDef::Describe(Members& m) {
    m("Uid", Uid)("UnlockLevel", UnlockLevel)("Amount", Amount)("Capacity", Capacity)("TabType", TabType);
    m("RandomType", RandomType)("Bundle", Bundle)("GameType", GameType)("EventGameType", EventGameType);
    m("Price", Price)("Weight", Weight)("IsPermanent", IsPermanent)("Name", Name)("Icon", Icon);
    m("Description", Description);
}

// ---- what a slot offers

void MarketItem::Add(MarketDef def) {
    level_ = std::min(level_, def.UnlockLevel);
    defs_.push_back(std::move(def));
}
void MarketItem::Forget() {
    if (state_ != Purchased && state_ != Free) index_ = -1;
}
const MarketDef* MarketItem::Current() {
    if (index_ < 0) Update(false);
    if (state_ == Normal && PlayerLevel() < level_) SetState(Lock);
    return Offer();
}

void MarketItem::Update(bool isTimer) {
    if (isTimer ? state_ == Purchased || state_ == Free : state_ != Lock && index_ >= 0) return;
    const int before = std::exchange(index_, -1);
    capacity_ = -1;
    reward_ = {};
    price_.reset();
    // The offers for the player's level. The Uid of each entry is an index in `defs_`.
    std::vector<ItemWeight> open;
    for (std::size_t i = 0; i < defs_.size(); ++i)
        if (defs_[i].UnlockLevel <= PlayerLevel()) open.push_back({std::to_string(i), defs_[i].Weight.WeightCurrent()});
    if (const auto* drawn = ItemWeight::GetRandomItem(open)) {
        const int place = std::stoi(drawn->Uid);
        const auto& def = defs_[static_cast<std::size_t>(place)];
        if (auto goods = ChooseGoods(def); !goods.empty()) {
            index_ = place;
            reward_ = {std::move(goods), def.Amount};
            SetPrice();
        }
    }
    const auto next = index_ >= 0 && !price_ ? Free : PlayerLevel() < level_ ? Lock : Normal;
    if (index_ >= 0 || before >= 0 || next != state_) SetState(next);
}
void MarketItem::SetPrice() {
    price_ = Offer()->Price;
    const auto* piece = price_ ? nullptr : GetPieceDef(PieceType::Parse(reward_.Currency));
    if (piece && piece->ExchangePrice)
        price_ = {piece->ExchangePrice->Currency, piece->ExchangePrice->Amount * reward_.Amount};
}
void MarketItem::SetState(MarketItemState state) {
    if (const auto* def = Offer(); !def || !def->IsPermanent || state < Purchased) state_ = state;
    MarkUnsaved();
    if (const auto market = GameData<MarketDataManager>()) market->OnChanged();
}

bool MarketItem::IsHere() const {
    const auto profile = ProfileService::Current()->CurrentProfile();
    const auto& first = defs_.front();
    return (first.GameType == MarketGameType::Base || FieldOf(first.GameType) == profile->PlayedFieldName()) &&
           (first.EventGameType < 0 ||
            EventGamesService::IsInProgress(static_cast<::EventGameType>(first.EventGameType)));
}
MarketTabType MarketItem::TabType() const {
    return state_ == Lock ? defs_.front().TabType : Offer() ? Offer()->TabType : MarketTabType::None;
}
bool MarketItem::IsPiece() const { return PieceType::Parse(reward_.Currency) != PieceType::None; }
std::string MarketItem::Name() const {
    const std::string key = IsPiece() ? "piece.name." + reward_.Currency : Offer() ? Offer()->Name : "";
    return LocalizationService::Get(key, key);
}
std::string MarketItem::Icon() const { return IsPiece() ? reward_.Currency : Offer() ? Offer()->Icon : ""; }
bool MarketItem::IsShowCapacity() const { return Offer() && Offer()->Capacity > 0; }
int MarketItem::Capacity() const { return capacity_ < 0 && Offer() ? Offer()->Capacity : capacity_; }

std::string MarketItem::Description() const {
    const auto* def = Offer();
    if (!def || def->Description.empty())
        return Format(LocalizationService::Get("window.market.description.lock"), level_);
    const auto text = LocalizationService::Get(def->Description, def->Description);
    if (def->Bundle != MarketItemBundle::Chests) return text;
    const auto chests = GameData<ChestsDataManager>();
    const auto* chest = chests ? chests->GetChest(PieceType::Parse(reward_.Currency)) : nullptr;
    int inside = PieceType::None;
    for (const auto& weight : chest ? chest->PieceWeights : std::vector<ItemWeight>())
        if (const int type = weight.Piece(); PieceType::Is(type, PieceTypeFilter::Normal))
            if (inside == PieceType::None || type < inside) inside = type;
    return Format(text, "<sprite name=" + PieceType::Parse(inside) + ">");
}

// ---- buying

bool MarketItem::Pay() {
    Current();
    if (state_ == Free || state_ == Purchased) return true;
    if (state_ != Normal || !price_ || !CurrencyHelper::IsCanPurchase(*price_, true)) return false;
    AnalyticsService::Current()->SendPurchase("screen_market" + std::to_string(Uid), reward_.Currency, {*price_},
                                              {reward_});
    return IsPiece() ? CurrencyHelper::Purchase(Currency::Market, 1, *price_) : CurrencyHelper::Spend(*price_);
}
void MarketItem::Sold() {
    const bool paid = state_ == Normal;
    capacity_ = std::clamp(Capacity() - 1, 0, std::max(0, Offer()->Capacity));
    SetState(capacity_ == 0 ? Claimed : price_ ? Normal : Free);
    if (const auto board = FirstBoard(); board && paid) board->Events().Raise(MarketItemPurchased{this});
}
std::shared_ptr<EarnedRewards> MarketItem::Take() {
    if (!Pay()) return nullptr;
    auto earned = CurrencyHelper::Grant(IsPiece() ? std::vector<CurrencyPair>() : std::vector{reward_});
    // Fruit is also a currency, but arrives as pieces here: the player collects them on the board.
    if (IsPiece()) PieceRewardsService::Current()->Keep({reward_});
    Sold();
    return earned;
}
bool MarketItem::TakeOntoBoard() {
    if (!Pay()) return false;
    RewardPieces::Give({reward_});
    Sold();
    return true;
}

// ---- saving

void MarketItem::Restore(const MarketSaveItem& save) {
    const int index = std::min(save.ItemIndex, static_cast<int>(defs_.size()) - 1);
    if (index < 0) return;
    const auto& def = defs_[static_cast<std::size_t>(index)];
    const auto name = save.Piece == PieceType::None ? def.Weight.Uid : PieceType::Parse(save.Piece);
    if (name.empty()) return;  // If this version no longer has the piece, the slot stays empty.
    index_ = index;
    capacity_ = std::min(save.Capacity, def.Capacity);
    reward_ = {name, save.Amount};
    SetPrice();
    state_ = save.State == Purchased || (save.State == Normal && !price_) ? Free : save.State;
}
std::optional<MarketSaveItem> MarketItem::Save() const {
    if (index_ < 0) return {};
    return MarketSaveItem{
        Uid,       index_, state_ == Purchased ? Free : state_, PieceType::Parse(reward_.Currency), reward_.Amount,
        Capacity()};
}

// ---- all slots

void MarketDataManager::Reload() {
    items_.clear();
    auto table = HybridConfigDataMapper("configs/market.data").LoadData<std::vector<MarketDef>>();
    if (!table) return LogBook::Error(table.error());
    for (auto& def : *table) {
        auto found = std::ranges::find(items_, def.Uid, [](auto& item) { return item->Uid; });
        if (found == items_.end()) found = items_.insert(found, New<MarketItem>(def.Uid));
        (*found)->Add(std::move(def));
    }
    if (const auto save = Saved<MarketSaveComponent>())
        for (const auto& slot : save->Slots)
            for (const auto& item : items_)
                if (item->Uid == slot.Index) item->Restore(slot);
    WatchCharacters();
}
void MarketDataManager::WatchCharacters() {
    const auto characters = GameData<CharactersDataManager>();
    if (!characters) return;
    characters->OnUpdateSequence.Connect(this, [this, characters](int) {
        const bool all_awake = characters->GetLockedCharacters().empty();
        for (const auto& item : items_) {
            const auto* def = item->Offer();
            if (def && (def->RandomType == MarketRandomType::NPCPieces ||
                        (def->RandomType == MarketRandomType::NPCChests && all_awake)))
                item->Update(true);
        }
    });
}
void MarketDataManager::UpdateSlots(bool isTimer) {
    if (!FirstBoard()) return;
    if (isTimer)
        for (const auto& item : items_) item->Forget();
    for (const auto& item : items_) item->Update(isTimer);
}
bool MarketDataManager::IsAnythingFree(MarketTabType tab) const {
    return std::ranges::any_of(items_, [tab](auto& item) {
        return item->State() == Free && item->IsHere() && (tab == MarketTabType::None || item->TabType() == tab);
    });
}
