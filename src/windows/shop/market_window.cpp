// The market's window: tabs with goods, and a balloon that collects what the player buys. Also the market's button on
// the main screen.
#include <algorithm>
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/constants_data_manager.h"
#include "economy/currency_text.h"
#include "engine/scene/moves.h"
#include "engine/ui/layout.h"
#include "profile/field_names.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "trade/flights.h"
#include "trade/market.h"
#include "trade/market_logic.h"
#include "ui/button_look.h"
#include "ui/confirmation.h"
#include "ui/hint_arrows.h"
#include "ui/list.h"
#include "ui/message.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"
#include "ui/warning_mark.h"
#include "windows/shop/market_bucket.h"
#include "world/sky/air_ships.h"
#include "world/treasures/chances.h"

using enum MarketItemState;

namespace {
std::string MarketText(const char* key) { return LocalizationService::Get(std::string("window.market.") + key); }
std::string TextOf(const std::string& key, MarketTabType tab) {
    constexpr const char* kNames[]{"coins", "supplies", "building", "magic", "island"};
    return MarketText((key + kNames[static_cast<int>(tab)]).c_str());
}
Handle<MarketLogicComponent> MarketClock() { return BoardPart<MarketLogicComponent>(); }
bool IsOnMainIsland() {
    return ProfileService::Current()->CurrentProfile()->PlayedFieldName() == GameFieldNames::MAIN_FIELD_NAME;
}

class MarketCard : public ListItem<Handle<MarketItem>> {
public:
    static void Describe(Fields<MarketCard>& f) {
        f.Bind("back", &MarketCard::back_).Bind("burst", &MarketCard::burst_).Bind("shadow", &MarketCard::shadow_);
        f.Bind("nameLabel", &MarketCard::name_).Bind("label", &MarketCard::amount_);
        f.Bind("unlockObj", &MarketCard::open_).Bind("unlockObj/anchor/icon", &MarketCard::icon_);
        f.Bind("unlockObj/btnBuy", &MarketCard::buy_).Bind("btnInfo", &MarketCard::info_);
        f.Bind("capacityObj", &MarketCard::stock_).Bind("capacityObj/capacityLabel", &MarketCard::left_);
        f.Bind("lockObj", &MarketCard::shut_).Bind("lockObj/lockAnchor/icon", &MarketCard::shut_icon_);
        f.Bind("lockObj/lockMessage", &MarketCard::why_).Bind("lockObj/lockLevelMessage", &MarketCard::level_);
        f.Bind("lockAmountLabel", &MarketCard::shut_amount_);
    }
    void OnCreated() override {
        buy_->OnClick.Connect(this, &MarketCard::Buy);
        info_->OnClick.Connect(this, &MarketCard::Explain);
    }
    void OnFill() override;
    SceneObject& BuyButton() const { return *buy_->Owner(); }

private:
    void Buy();
    void Take(const Box& from);
    void Explain();
    // False if the goods or the price have changed since the card was filled. This may happen at any time, even while
    // the player is asked to confirm.
    bool IsUpToDate() const {
        return Item() && Item()->IsHere() && Item()->Reward() == reward_ && Item()->Price() == price_ &&
               Item()->State() == state_;
    }

    Handle<SceneObject> burst_, shadow_, open_, stock_, shut_;
    Handle<Image> back_, icon_, shut_icon_;
    Handle<Label> name_, amount_, left_, why_, level_, shut_amount_;
    Handle<Button> buy_, info_;
    CurrencyPair reward_;
    std::optional<CurrencyPair> price_;
    MarketItemState state_ = Lock;
};
const InTemplates<MarketCard, AnyListItem> market_card("MarketCard");

class MarketWindow : public Showing<MarketModel, Popup> {
public:
    static void Describe(Fields<MarketWindow>& f) {
        f.Bind("panel/content/tabs", &MarketWindow::tabs_).Bind("panel/content/btnReset", &MarketWindow::reset_);
        f.Bind("panel/content/inset/list", &MarketWindow::scroll_);
        f.Bind("panel/content/inset/list/content", &MarketWindow::goods_);
        f.Bind("panel/content/message", &MarketWindow::time_).Bind("panel/content/note", &MarketWindow::note_);
        f.Bind("panel/bucket", &MarketWindow::bucket_);
    }
    void OnCreated() override {
        tabs_->OnOpen.Connect(this, &MarketWindow::Fill);
        reset_->OnClick.Connect(this, &MarketWindow::AskToReset);
    }
    void OnShow() override {
        bucket_->Empty();
        SetTitle(MarketText("title"));
        SetText(*reset_, Format(MarketText("button.reset"), CurrencyText::Of(PriceOfReset())));
        note_->SetText(TextOf("message.", MarketTabType::Coins));
        for (int i = 0; const auto& tab : tabs_->Owner()->Children()) {
            const auto type = static_cast<MarketTabType>(i++);
            tab->Find("label")->Get<Label>()->SetText(TextOf("toggle.", type));
            tab->SetActive(type == MarketTabType::Coins || (type == MarketTabType::Island) != IsOnMainIsland());
        }
        scroll_positions_ = {};
        earned_.clear();
        if (const auto ships = BoardPart<AirShipLogicComponent>())
            earns_ = ships->OnAdded.Connect(this, [this](const AirShipLogicComponent::Pieces& pieces) {
                for (const auto& [type, count] : pieces)
                    earned_.insert(earned_.end(), static_cast<std::size_t>(std::min(count, 3)), PieceType::Parse(type));
                FillBalloon();
            });
        uncovered_ =
            UIService::Current()->OnCloseWindowEvent.Connect(this, [this](const std::string&) { FillBalloon(); });
        OpenTab();
    }
    void OnRefresh() override { OpenTab(); }
    void OnOpened() override { PointAtGift(); }
    void OnClose() override {
        for (auto* connection : {&ticks_, &comes_, &changes_, &earns_, &uncovered_}) connection->Stop();
        Tween::Kill(goods_);
        bucket_->FlyOff();
    }
    void OnClosed() override {
        bucket_->Empty();
        if (const auto gift = std::exchange(gift_, nullptr)) gift->TakeOntoBoard();
    }

    // Buys the item. A piece flies from the box `from` into the balloon.
    std::shared_ptr<EarnedRewards> Sell(MarketItem& item, Handle<Box> from) {
        from_ = from;
        const auto goods = item.Take();
        from_ = nullptr;
        return goods;
    }
    void TakeAsGift(Handle<MarketItem> item) {
        gift_ = item;
        Close();
    }
    void FillGoods();

private:
    static CurrencyPair PriceOfReset() {
        const auto constants = GameData<ConstantsDataManager>();
        return {Currency::Crystals, constants ? constants->MarketUpdatePrice : 0};
    }
    void OpenTab() {
        auto tab = std::exchange(Model().OpenTab, MarketTabType::Supplies);
        if (tab != MarketTabType::Coins && !IsOnMainIsland()) tab = MarketTabType::Island;
        opened_ = -1;
        tabs_->Open(static_cast<int>(tab));
    }
    void Fill(int tab);
    void Refill();
    void UpdateMarks();
    void UpdateTime() {
        if (const auto clock = MarketClock())
            time_->SetText(
                MarketText("message.other") + " " +
                DateTimeExtension::GetTimeLeftText(clock->ResetMarketTimer->CompleteTime, true, {.icon = true}));
    }
    void PointAtGift();
    void AskToReset();
    void Reset();
    // Sends earned pieces into the balloon. If another window is in front, they wait until that window has closed.
    void FillBalloon() {
        if (!from_ && UIService::Current()->GetTopWindow() != this) return;
        for (const auto& piece : std::exchange(earned_, {})) bucket_->Add(piece, from_ ? *from_ : *Owner()->box);
    }

    Handle<Tabs> tabs_;
    Handle<ScrollView> scroll_;
    Handle<List> goods_;
    Handle<Label> time_, note_;
    Handle<Button> reset_;
    Handle<MarketBucket> bucket_;
    // The gift of the market's lesson. It is put onto the board when the window has closed.
    Handle<MarketItem> gift_;
    Handle<Box> from_;                 // During Sell(): the box from which the bought piece flies. Null otherwise.
    std::vector<std::string> earned_;  // Pieces that aren't in the balloon yet.
    Connection ticks_, comes_, changes_, earns_, uncovered_;
    int opened_ = -1;
    std::array<float, 5> scroll_positions_{};  // Of each tab.
};
const InTemplates<MarketWindow, Popup> registered("MarketWindow");

// ---- one card

void MarketCard::OnFill() {
    auto& item = *Item();
    item.Current();
    state_ = item.State(), reward_ = item.Reward(), price_ = item.Price();
    const bool locked = state_ == Lock, shut = locked || state_ == Claimed, piece = item.IsPiece();
    std::string amount;
    if (!piece) amount = CurrencyText::Of(reward_);
    else if (reward_.Amount > 1) amount = "x" + std::to_string(reward_.Amount);
    back_->SetAlpha(shut ? 0.5F : 1);
    for (const auto& part : {burst_, shadow_, open_}) part->SetActive(!shut);
    burst_->Get<Image>()->SetColor(*Color::From(state_ == Free ? "#9BE35A" : "#FFD05A"));
    shut_->SetActive(shut);
    name_->SetText(locked ? "" : item.Name());
    amount_->SetText(shut ? "" : amount);
    shut_amount_->Owner()->SetActive(state_ == Claimed);
    shut_amount_->SetText(amount);
    stock_->SetActive(!shut && state_ != Free && item.IsShowCapacity());
    left_->SetText(Format(MarketText("item.capacity"), item.Capacity()));
    info_->Owner()->SetActive(!locked);
    if (shut) {
        shut_icon_->SetSprite(locked ? "ui_lock" : item.Icon());
        shut_icon_->SetMaterial(locked ? nullptr : Material::Named("UiSepia"));
        why_->SetText(
            locked ? MarketText("item.locked")
                   : LocalizationService::Get(price_ ? "common.button.soldOut" : "window.flyingAd.item.claimed"));
        level_->Owner()->SetActive(locked);
        level_->SetText(Format(MarketText("item.locked.message"), item.Level()));
    } else {
        icon_->SetSprite(item.Icon());
        SetColor(*buy_, price_ ? ButtonColor::Blue : ButtonColor::Green);
        ::SetText(*buy_, price_ ? Format(LocalizationService::Get("common.button.buyFor"), CurrencyText::Of(*price_))
                                : LocalizationService::Get("common.button.claim"));
    }
}

void MarketCard::Buy() {
    if (!IsUpToDate()) return Owner()->GetAbove<MarketWindow>()->FillGoods();
    if (!price_) return Take(*buy_->Owner()->box);
    if (!CurrencyHelper::IsCanPurchase(*price_, true, {this, &MarketCard::Buy})) return;
    if (price_->Currency != Currency::Crystals) return Take(*buy_->Owner()->box);
    const auto ui = UIService::Current();
    if (ui->IsShown(Confirmation::kWindow)) return;
    const auto accept = [this, item = Item()](Handle<SceneObject> button) {
        if (Item() == item) Take(*(button ? button : buy_->Owner())->box);
    };
    ui->ShowWindow(Confirmation{.Title = LocalizationService::Get("window.confirmation.title"),
                                .Message = LocalizationService::Get("window.confirmation.message"),
                                .Icon = Item()->Icon(),
                                .ProductName = Item()->Name(),
                                .ProductAmount = "x" + std::to_string(reward_.Amount),
                                .Price = *price_,
                                .OnAccept = {this, accept}});
}
void MarketCard::Take(const Box& from) {
    auto& window = *Owner()->GetAbove<MarketWindow>();
    if (!IsUpToDate()) return window.FillGoods();
    const auto market = GameData<MarketDataManager>();
    if (std::exchange(market->IsLesson, false)) return window.TakeAsGift(Item());
    const auto goods = window.Sell(*Item(), icon_->Owner()->box);
    if (!goods) return;
    if (!Item()->IsPiece()) CurrencyHelper::PlaySoundOnPurchase({reward_});
    else if (price_) PlaySound(SoundId::BuyMarket);
    goods->Fly(ScreenPoint(from));
    OnFill();
}
void MarketCard::Explain() {
    const int type = PieceType::Parse(Item()->Reward().Currency);
    if (PieceType::Is(type, PieceTypeFilter::Chest)) {
        UIService::Current()->ShowWindow(ChancesOf(type));
        return;
    }
    Message{.Title = MarketText("description.title"), .Text = Item()->Description(), .OnAccept = Message::Nothing()}
        .Show();
}

// ---- the window

void MarketWindow::Fill(int tab) {
    if (opened_ >= 0) scroll_positions_[static_cast<std::size_t>(opened_)] = scroll_->Position().x;
    opened_ = tab;
    Tween::Kill(goods_);
    scroll_->by_hand = true;
    FillGoods();
    scroll_->SetPosition({scroll_positions_[static_cast<std::size_t>(tab)], 0});

    const bool coins = tab == static_cast<int>(MarketTabType::Coins);
    note_->Owner()->SetActive(coins);
    time_->Owner()->SetActive(!coins);
    ticks_.Stop(), comes_.Stop();
    if (const auto clock = MarketClock(); clock && !coins) {
        ticks_ = clock->ResetMarketTimer->OnTimeChanged.Connect(this, &MarketWindow::UpdateTime);
        comes_ = clock->ResetMarketTimer->OnComplete.Connect(this, &MarketWindow::Refill);
        UpdateTime();
    }
    if (const auto market = GameData<MarketDataManager>())
        changes_ = market->OnChanged.Connect(this, &MarketWindow::UpdateMarks);
    UpdateMarks();
}
void MarketWindow::FillGoods() {
    std::vector<Handle<MarketItem>> goods;
    if (const auto market = GameData<MarketDataManager>())
        for (const auto& item : market->Items()) {
            const bool anything = item->Current() || item->State() == Lock;
            if (anything && static_cast<int>(item->TabType()) == opened_ && item->IsHere()) goods.emplace_back(item);
        }
    // Sorts the pieces of merge chains by type. Chests and other goods keep their places.
    const auto sorted = [](const Handle<MarketItem>& item) {
        const auto* def = item->Offer();
        return def && def->TabType == MarketTabType::Building && def->RandomType >= MarketRandomType::BasePiecesEasy &&
               def->RandomType <= MarketRandomType::BasePiecesHard;
    };
    std::vector<Handle<MarketItem>> pieces;
    std::ranges::copy_if(goods, std::back_inserter(pieces), sorted);
    std::ranges::stable_sort(pieces, {}, [](auto& item) { return PieceType::Parse(item->Reward().Currency); });
    for (auto next = pieces.begin(); auto& item : goods)
        if (sorted(item)) item = *next++;
    // If there are few cards, they are centred.
    constexpr float kWidth = 1194, kEach = 278, kGap = 14, kLeft = 48;
    goods_->Owner()->Get<Row>()->left = std::max(kLeft, (kWidth + kGap - kEach * static_cast<float>(goods.size())) / 2);
    goods_->Fill<MarketCard>(goods);
    const bool any_unlocked = std::ranges::any_of(goods, [](auto& item) { return item->State() != Lock; });
    // The reset button is hidden if a reset would change nothing here: if all slots are locked, and on the tab Coins.
    reset_->Owner()->SetActive(any_unlocked && opened_ != static_cast<int>(MarketTabType::Coins));
}
// The old goods slide out to the right, then the new ones slide in from the right.
void MarketWindow::Refill() {
    constexpr float kAway = 1200;
    auto* row = goods_->Owner()->box;
    Tween::Kill(goods_);
    scroll_->by_hand = false;
    const Vec2 home{0, row->At().y}, away{kAway, home.y};
    Tween(this)
        .Tagged(goods_)
        .Append(To(row, &Box::At, &Box::SetAt, away, 1).Ease(Ease::InBack))
        .Call([this] { FillGoods(); })
        .Append(To(row, &Box::At, &Box::SetAt, home, 1).Ease(Ease::OutBack))
        .Call([this] { scroll_->by_hand = true; });
    UpdateMarks();
}
void MarketWindow::UpdateMarks() {
    const auto market = GameData<MarketDataManager>();
    for (int i = 0; i < std::ssize(tabs_->Owner()->Children()); ++i)
        tabs_->At(i)->SetMark(i != opened_ && market && market->IsAnythingFree(static_cast<MarketTabType>(i)));
    PointAtGift();
}
// During the market's lesson: shows arrows at the other tabs with free goods, and at the buttons of free goods.
void MarketWindow::PointAtGift() {
    const auto market = GameData<MarketDataManager>();
    if (!market || !market->IsLesson || !IsOpen()) return;
    Hints().ClearArrows();
    for (int i = 0; i < std::ssize(tabs_->Owner()->Children()); ++i)
        if (i != opened_ && market->IsAnythingFree(static_cast<MarketTabType>(i)))
            Hints().ShowArrow(*tabs_->At(i)->Owner(), -1, {0, 30});
    for (int i = 0; i < goods_->Size(); ++i)
        if (const auto card = goods_->At<MarketCard>(i); card->Item()->State() == Free)
            Hints().ShowArrow(card->BuyButton(), -1, {0, 30});
}

void MarketWindow::AskToReset() {
    const auto price = PriceOfReset();
    const auto clock = MarketClock();
    if (!clock || !CurrencyHelper::IsCanPurchase(price, true)) return;
    const auto accept = [this, since = clock->ResetMarketTimer->StartTime] {
        // Don't charge the player if new goods have come in the meantime.
        if (MarketClock() && MarketClock()->ResetMarketTimer->StartTime == since) Reset();
    };
    Message{.Title = LocalizationService::Get("common.title.confirm"),
            .Text = MarketText("confirmation.message"),
            .AcceptLabel = Format(MarketText("button.reset"), CurrencyText::Of(price)),
            .CancelLabel = LocalizationService::Get("common.button.cancel"),
            .IsBuy = true,
            .OnAccept = {this, accept},
            .OnCancel = Message::Nothing()}
        .Show();
}
void MarketWindow::Reset() {
    const auto price = PriceOfReset();
    const auto clock = MarketClock();
    if (!clock || !CurrencyHelper::Purchase(Currency::Timer, 1, price)) return;
    clock->ResetMarketTimer->Complete();
    AnalyticsService::Current()->SendPurchase("skip_market", "item1", {price}, {});
}

// The market's button on the main screen. Shows "!" while something in the market is free.
class MarketButton : public Behaviour {
public:
    static void Describe(Fields<MarketButton>& f) {
        f.Bind("face/label", &MarketButton::label_).Bind("face/exclamationMark", &MarketButton::mark_);
    }
    void OnEnabled() override {
        label_->SetText(LocalizationService::Get("window.main.market"));
        if (const auto market = GameData<MarketDataManager>()) {
            market->UpdateSlots(false);
            changes_ = market->OnChanged.Connect(this, &MarketButton::Refresh);
        }
        Refresh();
    }
    void OnDisabled() override { changes_.Stop(); }

private:
    void Refresh() {
        const auto market = GameData<MarketDataManager>();
        mark_->Show(market && market->IsAnythingFree());
    }
    Handle<Label> label_;
    Handle<WarningMark> mark_;
    Connection changes_;
};
const InTemplates<MarketButton> market_button("MarketButton");
}  // namespace
