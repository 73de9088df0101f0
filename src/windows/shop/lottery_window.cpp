// Window of the energy lottery (trade/lottery.h): twelve cards that lie face down. The player may turn over one of
// them.
#include "board/first_board.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "engine/scene/moves.h"
#include "engine/system/random.h"
#include "trade/flights.h"
#include "trade/lottery.h"
#include "trade/market_logic.h"
#include "trade/market_save.h"
#include "ui/list.h"
#include "ui/ui_manager.h"

namespace {
// A card of the lottery. Its item is the list of its rewards, which is empty while the card is face down.
class LotteryCard : public ListItem<std::vector<CurrencyPair>> {
public:
    static void Describe(Fields<LotteryCard>& f) {
        f.Bind("gift", &LotteryCard::shut_).Bind("gift/face/back", &LotteryCard::back_);
        f.Bind("unlock", &LotteryCard::open_).Bind("unlock/label", &LotteryCard::label_);
        f.Bind("unlock/burst", &LotteryCard::light_);
    }
    void OnCreated() override { shut_->OnClick.Connect(this, &LotteryCard::TurnOver); }
    void OnFill() override;
    void Lock();

private:
    void TurnOver();
    Handle<Button> shut_;
    Handle<Image> back_, light_;
    Handle<SceneObject> open_;
    Handle<Label> label_;
};
const InTemplates<LotteryCard, AnyListItem> lottery_card("LotteryCard");

class EnergyLotteryWindow : public Showing<EnergyLottery, Popup> {
public:
    static void Describe(Fields<EnergyLotteryWindow>& f) {
        f.Bind("#message", &EnergyLotteryWindow::message_).Bind("#cards", &EnergyLotteryWindow::cards_);
        f.Bind("hero", &EnergyLotteryWindow::hero_);
    }
    void OnCreated() override { place_ = hero_->At(); }
    void OnShow() override {
        SetTitle(LocalizationService::Get("window.lottery.title"));
        const auto lottery = GameData<LotteryDataManager>();
        message_->SetText(Format(LocalizationService::Get("window.lottery.message"),
                                 lottery ? CurrencyText::Of(lottery->GetMaxEnergy()) : ""));
        std::vector<std::vector<CurrencyPair>> all(LotteryDataManager::kBoxes);
        if (const auto save = Saved<MarketSaveComponent>()) {
            save->CheckLottery();
            for (const auto& drawn : save->Lottrery)
                if (drawn.Index >= 0 && drawn.Index < std::ssize(all))
                    all[static_cast<std::size_t>(drawn.Index)] = drawn.Rewards;
        }
        cards_->Fill<LotteryCard>(all);
        hero_->SetAt(place_ - kAside);
        hero_->SetAlpha(0);
        MoveHero(place_, 1, show_seconds, Ease::OutBack);
    }
    void OnClose() override { MoveHero(place_ - kAside, 0, 0.25, Ease::InBack); }

    // Claims the free energy in the frame in which the player gets the rewards: a save has both changes or neither.
    void Opened(const LotteryCard& opened) {
        if (const auto market = BoardPart<MarketLogicComponent>()) market->FreeEnergyClaim();
        Model().OnClick.Once();
        for (int i = 0; i < cards_->Size(); ++i)
            if (const auto other = cards_->At<LotteryCard>(i); other.Get() != &opened) other->Lock();
    }

private:
    static constexpr Vec2 kAside{300, 0};
    void MoveHero(Vec2 to, float alpha, double seconds, Ease::Fn ease) {
        Tween::Kill(hero_);
        Tween(this)
            .Tagged(hero_)
            .Append(To(&*hero_, &Box::At, &Box::SetAt, to, seconds).Ease(ease))
            .Insert(0, FadeTo(&*hero_, alpha, show_seconds));
    }
    Handle<Label> message_;
    Handle<List> cards_;
    Handle<Box> hero_;
    Vec2 place_;
};
const InTemplates<EnergyLotteryWindow, Popup> registered("EnergyLotteryWindow");

void LotteryCard::OnFill() {
    Tween::Kill(back_);
    const bool open = !Item().empty();
    const auto& face = back_->Owner()->Parent();
    back_->SetSprite(Index() % 2 == Index() / 6 % 2 ? "ui_lucky_purple" : "ui_lucky_blue");
    back_->SetMaterial(nullptr);
    face->SetTurn({0, 0, 0});
    shut_->Owner()->SetActive(!open);
    shut_->Owner()->SetScale({1, 1, 1});
    shut_->Owner()->box->interactive = true;
    open_->SetActive(open);
    open_->SetScale({1, 1, 1});
    light_->Owner()->SetActive(false);
    label_->SetText(CurrencyText::Of(Item(), "\n"));
    if (open) return;
    // Closed cards sway. Random starting points keep them out of step.
    Tween(this)
        .Tagged(back_)
        .Append(TurnTo(face, {0, 0, 2.5F}, 0.7).Ease(Ease::InOutSine))
        .Append(TurnTo(face, {0, 0, -2.5F}, 1.4).Ease(Ease::InOutSine))
        .Append(TurnTo(face, {0, 0, 0}, 0.7).Ease(Ease::InOutSine))
        .Loop()
        .StartAt(Random::Shared().Float(0, 2.8F));
}
void LotteryCard::Lock() {
    Tween::Kill(back_);
    shut_->Owner()->box->interactive = false;
    back_->SetMaterial(Material::Named("UiSepia"));
}

void LotteryCard::TurnOver() {
    constexpr double kHalf = 0.2, kFlight = 0.4;
    const auto lottery = GameData<LotteryDataManager>();
    if (!lottery || !Item().empty()) return;
    auto& window = *Owner()->GetAbove<EnergyLotteryWindow>();
    if (const auto market = BoardPart<MarketLogicComponent>(); market && !market->IsFreeEnergyThere())
        return window.Close();  // The free energy has expired.
    const auto rewards = lottery->GetRewards();
    if (rewards.empty()) return;
    item_ = rewards;
    if (const auto save = Saved<MarketSaveComponent>()) save->Lottrery.push_back({Index(), rewards});
    window.Opened(*this);
    const auto earned = CurrencyHelper::Grant(rewards);
    AnalyticsService::Current()->SendPurchase("screen_lottery", "item1", {}, rewards);
    PlaySound(SoundId::GiftOpen);

    Tween::Kill(back_);
    shut_->Owner()->box->interactive = false;
    label_->SetText(CurrencyText::Of(rewards, "\n"));
    light_->Owner()->SetActive(true);
    open_->SetScale({0, 1.1F, 1});
    Tween(this)
        .Append(ScaleTo(shut_->Owner(), {0, 1.1F, 1}, kHalf).Ease(Ease::InSine))
        .Call([this] {
            shut_->Owner()->SetActive(false);
            open_->SetActive(true);
        })
        .Append(ScaleTo(&*open_, {1, 1, 1}, kHalf * 2).Ease(Ease::OutBack))
        .CallAt(kFlight, [this, earned] { earned->Fly(ScreenPoint(*label_->Owner()->box)); });
}
}  // namespace
