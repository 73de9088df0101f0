#include "events/workshop.h"
#include <limits>
#include "board/board_actions.h"
#include "board/board_definition.h"
#include "board/board_events.h"
#include "board/board_logic.h"
#include "board/first_board.h"
#include "board/piece.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/event_games.h"
#include "core/localization.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "engine/scene/frame.h"
#include "engine/system/plain_text.h"
#include "events/event_manager.h"
#include "events/warning_marks.h"
#include "events/workshop_save.h"
#include "merge/basic_actions.h"
#include "merge/group_actions.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "pieces/reward_value.h"
#include "trade/flights.h"
#include "world/taps.h"
#include "world/treasures/chest.h"

namespace {
bool IsLamplight(const CurrencyPair& price) { return price.Currency == Currency::Mana; }
void Report(const std::string& reason, const std::vector<CurrencyPair>& spent, const std::vector<CurrencyPair>& got) {
    AnalyticsService::Current()->SendPurchase("screen_magic_workshop", reason, spent, got);
}

// Value of a piece in crystals: the value of the currency that the piece holds, or else its market price. For keeper's
// chests, the average value of the contents.
double Worth(int type) {
    const auto coins_for_crystal = GameData<ConstantsDataManager>()->CrystalsToCoins;
    const auto in_crystals = [&](const CurrencyPair& money) -> double {
        return money.Currency == Currency::Coins ? static_cast<float>(money.Amount) / coins_for_crystal
                                                 : static_cast<float>(RewardValue::InCrystals({money}));
    };
    const auto* def = GetPieceDef(type);
    if (def && def->SpawnResources) return in_crystals(*def->SpawnResources);
    if (GameData<MatchDefinitionComponent>()->GetFirst(type) != PieceType::CH1_TR)
        return def && def->ExchangePrice ? in_crystals(*def->ExchangePrice) : 0;
    const auto* chest = GameData<ChestsDataManager>()->GetChest(type);
    double all = 0, weights = 0;
    for (const auto& inside : chest ? chest->PieceWeights : std::vector<ItemWeight>()) {
        all += inside.WeightCurrent() * Worth(inside.Piece());
        weights += inside.WeightCurrent();
    }
    return weights > 0 ? chest->PieceAmount * all / weights : 0;
}
}  // namespace

Handle<Workshop> Workshop::Current() { return BoardPart<Workshop>(); }
void Workshop::Open() {
    const auto profile = ProfileService::Current()->CurrentProfile();
    if (!profile->GetComponent<EventGameWorkshopSaveComponent>()) profile->Add<EventGameWorkshopSaveComponent>();
    profile->GetComponent<EventGameWorkshopSaveComponent>()->SetAllowDataCollect(true);
    const auto board = FirstBoard();
    if (!board->GetComponent<Workshop>()) board->Add<Workshop>();
}
void Workshop::Close() {
    const auto workshop = Current();
    if (!workshop) return;
    workshop->Empty();
    if (workshop->state_ == State::InProgress) return;
    ProfileService::Current()->CurrentProfile()->Remove<EventGameWorkshopSaveComponent>();
    workshop->marks_->Set({});
    workshop->Entity()->UnRegisterComponent(*workshop);
    MarkUnsaved();
}

void Workshop::CloseAfterAbsence() {
    if (!Saved<EventGameWorkshopSaveComponent>() || Current()) return;
    Open();
    Close();
}

void Workshop::OnRegisterEntity(ECSEntity& entity) {
    auto& board = dynamic_cast<BoardController&>(entity);
    timer_ = Add<TimerComponent>();
    marks_ = Add<WarningMarks>(ViewType::WarningWorkshop);
    timer_->OnComplete.Connect(this, [this] {
        Change(State::Complete);
        if (!EventGamesLogicComponent::Current()->Active(EventGameType::MagicWorkshop)) Frame::AtEnd(Always{Close});
    });
    board.Events().On<PieceAdded>().Connect(this, [this](const PieceAdded& added) {
        if (watched_.contains(added.PieceType)) UpdateMarks();
    });
    board.Events().On<PieceRemoved>().Connect(this, [this](const PieceRemoved& removed) {
        if (watched_.contains(removed.PieceType)) UpdateMarks();
    });
    board.Events().On<RegionsChanged>().Connect(this, [this](const RegionsChanged&) { UpdateMarks(); });
    if (const auto purse = PurseService::Current())
        purse->OnShownChanged.Connect(this, [this](std::string_view currency) {
            if (currency == Currency::Mana) OnChanged();
        });
    const auto save = Saved<EventGameWorkshopSaveComponent>();
    if (save && !save->Def.empty()) Restore(*save);
    else ChooseOrder();
}

void Workshop::OnSetUp(SetUpStage stage, BoardController&, bool) {
    if (stage == SetUpStage::Ready) UpdateMarks();
}

std::string Workshop::Result() const { return order_ ? EventGameDataManager::ReplaceUid(order_->Uid) : ""; }

int Workshop::AmountPutIn(const CurrencyPair& price) const {
    if (IsLamplight(price)) return std::min(CurrencyHelper::Balance(Currency::Mana), price.Amount);
    const auto found = put_in_.find(PieceType::Parse(price.Currency));
    return found == put_in_.end() ? 0 : found->second;
}
std::vector<CurrencyPair> Workshop::Missing() const {
    std::vector<CurrencyPair> missing;
    if (order_)
        for (const auto& price : order_->CreatePrices)
            if (const int lacks = price.Amount - AmountPutIn(price); lacks > 0)
                missing.push_back({price.Currency, lacks});
    return missing;
}
bool Workshop::IsMissingPieces() const {
    return std::ranges::any_of(Missing(), [](auto& price) { return !IsLamplight(price); });
}
std::optional<CurrencyPair> Workshop::PriceOfMissing() const {
    double light = 0, pieces = 0;
    for (const auto& price : Missing()) {
        const int crystals = RewardValue::InCrystals({price});
        if (crystals <= 0) return {};
        (IsLamplight(price) ? light : pieces) += crystals;
    }
    if (pieces > 0) pieces = std::max<double>(pieces, GameData<ConstantsDataManager>()->EventWorkshopUpdatePrice);
    const double most = std::min<double>(Worth(PieceType::Parse(Result())), std::numeric_limits<int>::max());
    if (light + pieces > most) return {};
    return CurrencyPair{Currency::Crystals, static_cast<int>(light + pieces)};
}

void Workshop::Change(State state) {
    state_ = state;
    MarkUnsaved();
    UpdateMarks();
    OnChanged();
}

bool Workshop::IsReadyForOrders() const {
    return state_ == State::Waiting && order_ && EventGamesService::IsInProgress(EventGameType::MagicWorkshop);
}
bool Workshop::Brew() {
    if (!IsReadyForOrders() || IsMissingPieces()) return false;
    const CurrencyPair price{Currency::Mana, order_->Lamplight()};
    if (!CurrencyHelper::Spend(price)) return false;
    put_in_.clear();
    timer_->Delay = order_->Delay;
    timer_->Start();
    Change(State::InProgress);
    Report("craft_order_craft_" + Result(), {price}, {});
    return true;
}
bool Workshop::BrewFor(const CurrencyPair& missing) {
    if (!IsReadyForOrders() || PriceOfMissing() != missing) return false;
    int lamplight = 0;
    for (const auto& price : Missing())
        if (IsLamplight(price)) lamplight = price.Amount;
    if (!CurrencyHelper::Purchase(Currency::Mana, lamplight, missing)) return false;
    PlaySound(SoundId::TimeBoost);
    Report("craft_order_missing_" + Result(), {missing}, {{Currency::Mana, lamplight}});
    for (const auto& price : order_->CreatePrices)
        if (!IsLamplight(price)) put_in_[PieceType::Parse(price.Currency)] = price.Amount;
    return Brew();
}
bool Workshop::Claim() {
    if (state_ != State::Complete) return false;
    CurrencyHelper::Grant({{Result(), 1}});
    ChooseOrder();
    return true;
}
bool Workshop::FinishFor(const CurrencyPair& price) {
    if (state_ != State::InProgress || !CurrencyHelper::Purchase(Currency::Timer, 1, price)) return false;
    PlaySound(SoundId::TimeBoost);
    Report("craft_order_offer_" + Result(), {price}, {{Result(), 1}});
    timer_->Complete();
    return true;
}
std::optional<std::vector<CurrencyPair>> Workshop::Reject(const CurrencyPair& price) {
    if (!IsReadyForOrders() || !CurrencyHelper::Spend(price)) return {};
    Report("craft_order_reset_" + Result(), {price}, {});
    const auto had = std::exchange(put_in_, {});
    ChooseOrder();
    std::vector<CurrencyPair> returned;
    for (const auto& [type, count] : had) {
        int used = 0;
        if (order_)
            for (const auto& wanted : order_->CreatePrices)
                if (!IsLamplight(wanted) && PieceType::Parse(wanted.Currency) == type)
                    used = std::min(wanted.Amount, count);
        if (used > 0) put_in_[type] = used;
        if (count > used) returned.push_back({PieceType::Parse(type), count - used});
    }
    CurrencyHelper::Grant(returned);
    Change(State::Waiting);
    return returned;
}
int Workshop::TakeBack(const CurrencyPair& price) {
    const int type = PieceType::Parse(price.Currency), count = IsLamplight(price) ? 0 : AmountPutIn(price);
    if (count == 0) return 0;
    put_in_.erase(type);
    CurrencyHelper::Grant({{PieceType::Parse(type), count}});
    Change(state_);
    return count;
}
std::vector<CurrencyPair> Workshop::Empty() {
    // If the time is up, complete the order now. The timer itself would do so only in the next frame.
    if (timer_->IsStarted && timer_->IsComplete()) timer_->Complete();
    std::vector<CurrencyPair> all;
    for (const auto& [type, count] : std::exchange(put_in_, {})) all.push_back({PieceType::Parse(type), count});
    if (state_ == State::Complete) all.push_back({Result(), 1});
    if (all.empty()) return all;
    CurrencyHelper::Grant(all);
    if (state_ == State::Complete) order_.reset();
    Change(state_ == State::Complete ? State::Waiting : state_);
    return all;
}

bool Workshop::OnTapPiece(Piece& piece) {
    if (!IsReadyForOrders()) return false;
    const auto close_others = [&piece] { piece.Board()->Events().Raise(ClosePieceUI{piece.CachedPosition()}); };
    if (leading_.contains(piece.PieceType())) {
        const auto missing = Missing();
        const auto wanted = std::ranges::find_if(missing, [](auto& price) { return !IsLamplight(price); });
        if (wanted == missing.end()) return false;
        close_others();
        Taps::Say(piece,
                  Format(LocalizationService::Get("bubble.MagicWorkshop.hint"), CurrencyText::Icon(wanted->Currency)));
        return true;
    }
    if (!Wants(piece.PieceType())) return false;
    close_others();
    Taps::Ask(piece, LocalizationService::Get("bubble.MagicWorkshop.description"),
              LocalizationService::Get("bubble.MagicWorkshop.button"), {this, &Workshop::PutPieceIn});
    asked_ = &piece;
    return true;
}
bool Workshop::Wants(int piece) const {
    return IsReadyForOrders() && std::ranges::any_of(Missing(), [piece](auto& price) {
               return !IsLamplight(price) && PieceType::Parse(price.Currency) == piece;
           });
}
// Removes the piece from the board and adds it to the workshop in the same board step, so that no save has the piece
// twice or not at all.
void Workshop::PutPieceIn(Piece& piece) {
    const auto at = piece.CachedPosition();
    const auto take = [this, at, type = piece.PieceType()](BoardController& board) {
        const auto there = board.BoardLogic()->GetPieceAt(at);
        const auto collapse = New<CollapsePieceToAction>();
        collapse->To = at;
        collapse->Positions = {at};
        if (!Wants(type)) return;  // The order may have changed since the player was asked.
        if (!there || there->PieceType() != type || !board.ActionExecutor()->PerformAction(collapse)) return;
        ++put_in_[type];
        Change(state_);
        if (const auto flights = Handle(dynamic_cast<Flights*>(FlightsService::Current().Get())))
            flights->FlyPicture(PieceType::Parse(type), board.BoardDef()->GetScreenPosition(at.X, at.Y),
                                Currency::WorkshopEventMarker);
    };
    piece.Board()->ActionExecutor()->AddAction(New<CallbackAction>(Later<BoardController&>{this, take}));
}
