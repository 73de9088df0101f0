// Window with the daily gifts: those already claimed, today's gift with a button, and the next ones. It stays open
// until the player claims today's gift.
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "engine/ui/layout.h"
#include "quests/daily_reward.h"
#include "trade/flights.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/window.h"

namespace {
struct PresentOfADay {
    DailyRewardDef Def;
    int Day = 0, Today = 0;
};

std::string RewardText(const char* key) { return LocalizationService::Get(std::string("window.dailyReward.") + key); }
std::string TextOf(const std::vector<CurrencyPair>& rewards) {
    std::string text;
    for (const auto& reward : rewards)
        text += (text.empty() ? "" : " ") + (PieceType::Parse(reward.Currency) == PieceType::None
                                                 ? CurrencyText::Of(reward)
                                                 : "x" + std::to_string(reward.Amount));
    return text;
}

class DailyRewardCard : public ListItem<PresentOfADay> {
public:
    static void Describe(Fields<DailyRewardCard>& f) {
        f.Bind("label", &DailyRewardCard::day_).Bind("rewardLabel", &DailyRewardCard::rewards_);
        f.Bind("anchor", &DailyRewardCard::icon_).Bind("burst", &DailyRewardCard::light_);
        f.Bind("btnClaim", &DailyRewardCard::claim_).Bind("lockLabel", &DailyRewardCard::lock_);
        f.Bind("checkObj", &DailyRewardCard::check_);
    }
    void OnCreated() override { claim_->OnClick.Connect(this, &DailyRewardCard::Claim); }
    void OnFill() override {
        const auto& [def, day, today] = Item();
        claimed_ = false;
        day_->SetText(Format(RewardText("item.day"), day + 1));
        rewards_->SetText(TextOf(def.Rewards));
        icon_->Show(def.Icon);
        icon_->SetSepia(day < today);
        light_->SetActive(day == today);
        claim_->Owner()->SetActive(day == today);
        ::SetText(*claim_, LocalizationService::Get("common.button.claim"));
        lock_->Owner()->SetActive(day != today);
        lock_->SetText(RewardText(day < today ? "item.claimed" : "item.locked"));
        check_->SetActive(day < today);
        Owner()->box->SetAlpha(day < today ? 0.6F : 1);
    }

private:
    void Claim() {
        if (std::exchange(claimed_, true)) return;
        const auto rewards = Item().Def.Rewards;
        CurrencyHelper::Grant(rewards)->Fly(ScreenPoint(*claim_->Owner()->box));
        if (const auto daily = GameData<DailyRewardDataManager>()) daily->ClaimCurrentDay();
        AnalyticsService::Current()->SendPurchase("screen_dailyreward", "day" + std::to_string(Item().Day), {},
                                                  rewards);
        AnalyticsService::Current()->SendDailyRewardClaim(Item().Day + 1);
        Window::Of(*Owner())->Close();
    }
    Handle<Label> day_, rewards_, lock_;
    Handle<Icon> icon_;
    Handle<SceneObject> light_, check_;
    Handle<Button> claim_;
    bool claimed_ = false;
};
const InTemplates<DailyRewardCard, AnyListItem> reward_card("DailyRewardCard");

class DailyRewardWindow : public Showing<DailyRewards, Popup> {
public:
    static void Describe(Fields<DailyRewardWindow>& f) {
        f.Bind("#message", &DailyRewardWindow::message_).Bind("panel/content/inset/list", &DailyRewardWindow::scroll_);
        f.Bind("panel/content/inset/list/content", &DailyRewardWindow::days_);
    }
    void OnShow() override {
        SetTitle(RewardText("title"));
        message_->SetText(RewardText("message"));
        close->Owner()->SetActive(Model().Defs.empty());
        std::vector<PresentOfADay> all;
        for (const auto& def : Model().Defs) all.push_back({def, static_cast<int>(all.size()), Model().Day});
        days_->Fill<DailyRewardCard>(all);
        scroll_->SetPosition({0, 0});
    }
    // Scrolls to today's gift.
    void OnOpened() override {
        const int last = days_->Size() - 1;
        if (last < 1 || Model().Day < 1) return;
        const float part = static_cast<float>(Model().Day) / static_cast<float>(last);
        scroll_->by_hand = false;
        Tween(this)
            .Tagged(days_)
            .Append(To(&*scroll_, &ScrollView::Position, &ScrollView::SetPosition, Vec2{part, 0}, 1.5)
                        .Ease(Ease::InOutSine))
            .OnEnd([this] { scroll_->by_hand = true; });
    }
    void OnClose() override { Tween::Kill(days_); }
    void OnBack() override {
        if (Model().Defs.empty()) Close();  // Else the player must claim today's gift first.
    }

private:
    Handle<Label> message_;
    Handle<ScrollView> scroll_;
    Handle<List> days_;
};
const InTemplates<DailyRewardWindow, Popup> registered("DailyRewardWindow");
}  // namespace
