#include "monetization/offer_data_manager.h"
#include <algorithm>
#include "board/board_controller.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/currency.h"
#include "core/data_mapper.h"
#include "core/timer.h"
#include "economy/currency_helper.h"
#include "economy/store.h"
#include "engine/base/holds.h"
#include "engine/system/plain_text.h"
#include "monetization/offer_kinds.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "profile/field_names.h"
#include "progress/characters.h"
#include "trade/looked_at.h"
#include "ui/safe_queue.h"
#include "ui/ui_manager.h"

namespace {
constexpr std::string_view kOfEachIslander = "HeroBoost1";

bool IsMadeHere(const OfferDef& def) {
    return def.Field == GameFieldNames::ANY ||
           def.Field == ProfileService::Current()->CurrentProfile()->PlayedFieldName();
}
bool IsSold(const OfferDef& def) { return StoreService::KnowsPrice(def.PurchaseKey); }

// The store may report a payment days later. Goods that have become useless are replaced: energy for an event that is
// over by normal energy, and parts of an awake islander's portrait by the crystals that they cost.
std::vector<CurrencyPair> GoodsOf(const OfferDef& def) {
    const auto awake = GameData<CharactersDataManager>()->GetUnLockedCharacters();
    auto goods = def.Rewards();
    for (auto& pair : goods) {
        if (pair.Currency == Currency::EventEnergy && OfferEvent::IsTimeUp(def)) pair.Currency = Currency::Energy;
        const auto* piece = GetPieceDef(PieceType::Parse(pair.Currency));
        if (piece && piece->ExchangePrice && Holds(awake, GameData<MatchDefinitionComponent>()->GetLast(piece->Id())))
            pair = {piece->ExchangePrice->Currency, piece->ExchangePrice->Amount * pair.Amount};
    }
    return goods;
}

// Pieces are put on the island that is played now. So an offer with pieces for another island must wait until the
// player is there.
const PaidGoods kOffers([](std::string_view product) -> PaidGoods::Give {
    const auto offers = GameData<OfferDataManager>();
    const auto* def = offers ? offers->GetOfferDefByPurchaseKey(product) : nullptr;
    if (!def) return {};
    const auto goods = GoodsOf(*def);
    const bool has_pieces =
        std::ranges::any_of(goods, [](const auto& pair) { return PieceType::Parse(pair.Currency) != PieceType::None; });
    if (has_pieces && !IsMadeHere(*def)) return {};
    return [offers, goods, def = *def](Vec2 from) {
        CurrencyHelper::Grant({{Currency::Offer, 1}});
        CurrencyHelper::PlaySoundOnPurchase(goods);
        CurrencyHelper::Grant(goods)->Fly(from);
        AnalyticsService::Current()->SendPurchase(offers->SoldAt(def.Uid), def.AnalyticsId, {def.Price}, goods);
        offers->BuyOffer(def.Uid);
    };
});
}  // namespace

void OfferDef::Describe(Members& m) {
    m("Uid", Uid)("Field", Field)("OfferIcon", OfferIcon)("RewardsDef", RewardsDef)("Price", Price);
    m("Duration", Duration)("Conditions", Conditions)("SaleDef", SaleDef)("Hero", Hero)("PurchaseKey", PurchaseKey);
    m("SaleKey", SaleKey)("AnalyticsId", AnalyticsId);
}
std::vector<CurrencyPair> OfferDef::Rewards() const {
    std::vector<CurrencyPair> rewards;
    for (const auto& reward : RewardsDef) rewards.push_back({reward.Currency, reward.Amount});
    return rewards;
}
std::string OfferDef::Target(std::string_view condition) const {
    const auto found = std::ranges::find(Conditions, condition, &Condition::Name);
    return found == Conditions.end() ? "" : found->Target;
}
int OfferDef::Character() const {
    const auto dash = Uid.find('-');
    if (dash != Uid.npos) return ReadInt(Uid.substr(dash + 1)).value_or(-1);
    return GameData<MatchDefinitionComponent>()->GetLast(PieceType::Parse(Target("Piece")));
}

void OfferDataManager::Reload() {
    defs_.clear();
    auto table = HybridConfigDataMapper("configs/offers.data").LoadData<std::vector<OfferDef>>();
    if (!table) return LogBook::Warning("OfferDataManager: " + table.error());
    std::erase_if(*table, [](const OfferDef& def) { return !CurrencyHelper::CanGrant(def.Rewards()); });
    const auto islanders = GameData<CharactersDataManager>();
    for (auto& def : *table) {
        if (def.Uid != kOfEachIslander) defs_.push_back(std::move(def));
        else if (islanders)
            for (const int islander : islanders->GetCharactersUnlockChain()) {
                // No offer for these two islanders: they wake up in lessons.
                if (islander == PieceType::NPC_A || islander == PieceType::NPC_B) continue;
                defs_.push_back(def);
                defs_.back().Uid += "-" + std::to_string(islander);
            }
    }
}
void OfferDataManager::Run() {
    auto* seconds = Add<TimerComponent>();
    seconds->Delay = std::numeric_limits<int>::max();
    seconds->OnTimeChanged.Connect(this, &OfferDataManager::Check);
    seconds->OnTimeChanged.Connect(this, &OfferDataManager::ShowNext);
    seconds->OnTimeChanged.Connect(this, [this] { OnSecond(); });
    seconds->Start();
    if (const auto past = Saved<OfferSaveComponent>())
        for (const auto& active : past->Active) unpriced_.push_back(active.Uid);
    ComeBackTo(std::exchange(unpriced_, {}));
}
void OfferDataManager::ComeBackTo(std::vector<std::string> running) {
    for (const auto& uid : running) {
        const auto* def = GetOfferDef(uid);
        if (!def || !IsMadeHere(*def) || !IsOfferActive(uid)) continue;
        if (!IsSold(*def)) {
            unpriced_.push_back(uid);
            continue;
        }
        OnChanged();
        if (def->Duration <= 0) unseen_.push_back(uid);
    }
}

void OfferDataManager::Check() {
    const auto past = Saved<OfferSaveComponent>();
    const auto boards = BoardService::Current();
    // If no board is loaded, the player is travelling to another island: offers wait until they arrive.
    if (!past || !boards || !boards->FirstBoard()) return;
    ComeBackTo(std::exchange(unpriced_, {}));
    for (const auto& def : defs_) {
        const auto* kind = OfferKind::Of(def.BaseUid());
        if (!kind) continue;
        const auto end = EndOf(def.Uid);
        if (IsOfferActive(def.Uid)) {
            const bool is_late = end && DateTimeExtension::GetTimeLeft(*end).Seconds() <= 0;
            if (is_late || OfferEvent::IsOver(def) || (kind->Ends && IsMadeHere(def) && kind->Ends(def)))
                EndOffer(def.Uid, false);
            else if (kind->BeginsAnew && IsMadeHere(def) && kind->Begins(def, *past)) {
                OfferSaveComponent::Find(past->Active, def.Uid)->Time = DateTimeExtension::GetCurrentTime();
                kind->OnBegin(def, *past);
            }
        } else {
            past->Forget(def.Uid, OfferEvent::Begin(def));
            if (IsMadeHere(def) && IsSold(def) && kind->Begins(def, *past)) StartOffer(def);
        }
    }
}
void OfferDataManager::StartOffer(const OfferDef& def) {
    const auto past = Saved<OfferSaveComponent>();
    past->Active.push_back({def.Uid, DateTimeExtension::GetCurrentTime(), {}});
    const auto* kind = OfferKind::Of(def.BaseUid());
    if (kind->OnBegin) kind->OnBegin(def, *past);
    MarkUnsaved();
    OnChanged();
    if (kind->IsLookedFor) Open(def.Uid);
    else unseen_.push_back(def.Uid);
}
void OfferDataManager::ShowNext() {
    constexpr int kCalm = 10;
    const auto ui = UIService::Current();
    seconds_without_window_ = ui && !ui->IsAnyOpen() ? seconds_without_window_ + 1 : 0;
    if (unseen_.empty() || seconds_without_window_ < kCalm) return;
    seconds_without_window_ = 0;
    const auto uid = unseen_.front();
    unseen_.erase(unseen_.begin());
    ShowPopup(uid);
}
void OfferDataManager::EndOffer(const std::string& uid, bool is_buy) {
    const auto past = Saved<OfferSaveComponent>();
    const auto* def = GetOfferDef(uid);
    auto* active = OfferSaveComponent::Find(past->Active, uid);
    if (!def || (!active && !is_buy)) return;
    OfferSave ended{uid, DateTimeExtension::GetCurrentTime(), {}};
    if (active) {
        ended.Data = std::move(active->Data);
        if (!is_buy && def->Duration > 0) ended.Time = active->Time + TimeSpan::Of(def->Duration);
        past->Active.erase(past->Active.begin() + (active - past->Active.data()));
        // If the offer was paid for after it had ended, keep its old record.
    } else if (const auto* older = OfferSaveComponent::Find(past->Complete, uid)) ended = *older;
    std::erase_if(past->Complete, [&](const OfferSave& older) { return older.Uid == uid; });
    past->Complete.push_back(std::move(ended));
    if (const auto* kind = OfferKind::Of(def->BaseUid()); kind && kind->OnEnd) kind->OnEnd(*def, is_buy);
    MarkUnsaved();
    OnChanged();
}
void OfferDataManager::BuyOffer(const std::string& uid) {
    Saved<OfferSaveComponent>()->Buy.push_back({uid, DateTimeExtension::GetCurrentTime(), {}});
    EndOffer(uid, true);
}

const OfferDef* OfferDataManager::GetOfferDef(std::string_view uid) const {
    const auto found = std::ranges::find(defs_, uid, &OfferDef::Uid);
    return found == defs_.end() ? nullptr : &*found;
}
const OfferDef* OfferDataManager::GetOfferDefByPurchaseKey(std::string_view product) const {
    const OfferDef* best = nullptr;
    for (const auto& def : defs_) {
        if (def.PurchaseKey != product) continue;
        if (def.Uid == chosen_ && IsOfferActive(chosen_)) return &def;
        if (!best || (!IsOfferActive(best->Uid) && IsOfferActive(def.Uid))) best = &def;
    }
    return best;
}
std::vector<const OfferDef*> OfferDataManager::GetCurrentFieldActiveOffers() const {
    std::vector<const OfferDef*> offers;
    if (const auto past = Saved<OfferSaveComponent>())
        for (const auto& active : past->Active)
            if (const auto* def = GetOfferDef(active.Uid); def && IsMadeHere(*def) && IsSold(*def))
                offers.push_back(def);
    return offers;
}
bool OfferDataManager::IsOfferActive(std::string_view uid) const {
    const auto past = Saved<OfferSaveComponent>();
    return past && OfferSaveComponent::Find(past->Active, uid);
}
std::optional<DateTime> OfferDataManager::EndOf(std::string_view uid) const {
    const auto past = Saved<OfferSaveComponent>();
    const auto* def = GetOfferDef(uid);
    const auto* active = past ? OfferSaveComponent::Find(past->Active, uid) : nullptr;
    if (!def || !active || def->Duration <= 0) return {};
    const auto end = active->Time + TimeSpan::Of(def->Duration);
    return std::min(end, OfferEvent::End(*def).value_or(end));
}

void OfferDataManager::Open(const std::string& uid) {
    std::erase(unseen_, uid);
    if (IsOfferActive(uid)) UIService::Current()->ShowWindow(SpecialOffer{uid});
}
void OfferDataManager::ShowPopup(const std::string& uid) {
    const auto queue = QueueService::Current();
    if (!queue) return;
    auto popup = DefaultSafeQueueBuilder::Build(SpecialOffer::kWindow + (":" + uid), SafeQueuePriority::OFFER,
                                                {this, [this, uid] { Open(uid); }}, WaitForRest::No);
    popup->AddCondition(LookedAtQueueCondition());
    queue->AddAction(std::move(popup), true);
}
