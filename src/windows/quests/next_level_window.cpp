// Celebrates the player's next level: shows the reward and, after a tap, the new dishes. The level rises when the
// window closes, however it is closed.
#include "board/piece_ids.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/haptic_feedback.h"
#include "core/localization.h"
#include "economy/ads.h"
#include "engine/base/holds.h"
#include "engine/scene/moves.h"
#include "pieces/reward_value.h"
#include "progress/characters.h"
#include "progress/levels.h"
#include "quests/islanders.h"
#include "trade/orders.h"
#include "ui/tap_to_continue.h"
#include "ui/ui_manager.h"

namespace {
constexpr float kRoomForCards = 130;
constexpr double kGrows = 0.5, kApart = 0.1, kFirstCard = 0.6;  // In seconds.

class NextLevelWindow : public Window {
public:
    static void Describe(Fields<NextLevelWindow>& f) {
        f.Bind("back", &NextLevelWindow::back_).Bind("medal", &NextLevelWindow::medal_);
        f.Bind("medal/message", &NextLevelWindow::level_).Bind("ribbon/title", &NextLevelWindow::title_);
        f.Bind("rewards", &NextLevelWindow::rewards_).Bind("header", &NextLevelWindow::header_);
        f.Bind("left/bust", &NextLevelWindow::left_).Bind("right/bust", &NextLevelWindow::right_);
        f.Bind("#Content", &NextLevelWindow::cards_).Bind("tap", &NextLevelWindow::tap_);
    }
    void OnCreated() override {
        back_->OnClick.Connect(this, [this] { OnBack(); });
        for (const char* name : {"rays", "glow", "medal", "ribbon", "rewards"})
            moved_.push_back({Owner()->Find(name)->box, Owner()->Find(name)->box->At()});
    }

    void OnShow() override {
        const auto levels = GameData<LevelsDataManager>();
        if (!levels) return Close();
        PlaySound(SoundId::PopupNewLevel);
        HapticFeedback::NextLevel();
        title_->SetText(LocalizationService::Get("window.nexLevel.title"));
        level_->SetText(std::to_string(levels->Level() + 1));
        rewards_->SetText(Format(LocalizationService::Get("common.message.reward", "{0}"), "") + "\n" +
                          RewardValue::Text(levels->Current().Rewards, "    "));
        header_->SetText(LocalizationService::Get("window.nexLevel.header"));
        header_->Owner()->SetActive(false);
        TakeCards();
        const auto orders = GameData<OrdersDataManager>();
        const bool cooks = orders && !orders->Locker()->IsLocked();
        dishes_ = cooks ? levels->NewDishes() : std::vector<std::string>();
        taps_ = 0;
        Owner()->box->interactive = true;
        MoveUp(0);
        InviteGuests();
        tap_->Show(2.5);

        auto& window = *Owner()->box;
        window.SetAlpha(0);
        medal_->Owner()->SetScale({0, 0, 1});
        Tween::Kill(this);
        Tween(this)
            .RealTime()
            .Append(FadeTo(&window, 1, 0.25))
            .Insert(0, ScaleTo(medal_->Owner(), 1, show_seconds).Ease(Ease::OutElastic));
    }
    void OnBack() override {  // Also called when the player taps.
        if (!Owner()->box->interactive) return;
        if (taps_++ > 0 || dishes_.empty()) return Close();
        PlaySound(SoundId::PopupNewRecipe);
        Tween(this).Append(::Count(0.F, 1.F, 0.4, [this](float k) { MoveUp(k); }).Ease(Ease::OutBack));
        header_->Owner()->SetActive(true);
        // The header appears later, because the rewards are still moving out of its place.
        header_->SetAlpha(0);
        Tween(this).RealTime().Insert(kFirstCard, FadeTo(&*header_, 1, 0.02));
        ShowCards();
        tap_->Show(2.5);
    }
    void OnClose() override {
        Tween(this).RealTime().Append(FadeTo(Owner()->box, 0, close_seconds));
        const auto levels = GameData<LevelsDataManager>();
        if (!levels || !levels->CanLevelUp()) return;
        const auto analytics = AnalyticsService::Current();
        analytics->SendPurchase("screen_levelup", "item1", {}, levels->Current().Rewards);
        levels->LevelUp()->Fly(Drawing::screen * 0.5F);
        analytics->SendLevelReached(levels->Level());
        if (const auto ads = AdsService::Current()) ads->SetPlayer();
    }
    void OnClosed() override { TakeCards(); }

private:
    void MoveUp(float k) {
        for (const auto& [box, place] : moved_) box->SetAt(place - Vec2{0, kRoomForCards * (1 - k)});
    }
    void ShowCards() {
        auto& pool = UIService::Current()->PoolContainer();
        // Ignores taps until all cards have begun to appear.
        Owner()->box->interactive = false;
        int i = 0;
        for (const auto& dish : dishes_) {
            auto* card = pool.Take("ui/recipe_card");
            if (!card) break;
            cards_->Owner()->AddChild(Share(card), Keep::Nothing);
            card->Find("picture")->Get<Image>()->SetSprite(dish);
            card->Find("label")->Get<Label>()->SetText(LocalizationService::Get("piece.name." + dish));
            card->SetScale({0, 0, 1});
            Tween(this).RealTime().Insert(kFirstCard + kApart * i++, ScaleTo(card, 1, kGrows).Ease(Ease::OutElastic));
        }
        Tween(this).RealTime().Wait(kFirstCard + kApart * i).Call([this] { Owner()->box->interactive = IsOpen(); });
    }
    // Shows Dozalind on the left, and the islander who woke last on the right.
    void InviteGuests() {
        const auto islanders = GameData<CharactersDataManager>();
        const auto awake = islanders ? islanders->GetUnLockedCharacters() : std::vector<int>();
        const bool hostess = Holds(awake, PieceType::NPC_A);
        left_->SetSprite(hostess ? "bust_SleepingBeauty_Happy" : "bust_SleepingBeauty_Sleep1");
        const auto guest = std::ranges::find_if(awake, [](int id) { return id != PieceType::NPC_A; });
        const auto* islander = guest == awake.end() ? nullptr : Islander::ByPiece(*guest);
        right_->Owner()->SetActive(islander);
        if (islander) right_->SetSprite("bust_" + std::string(islander->Id) + "_Happy");
    }
    void TakeCards() {
        for (const auto& card : std::vector(cards_->Owner()->Children()))
            UIService::Current()->PoolContainer().Return(*card);
    }

    Handle<Button> back_;
    Handle<Box> medal_, cards_;
    Handle<Label> level_, title_, rewards_, header_;
    Handle<TapToContinue> tap_;
    Handle<Image> left_, right_;
    std::vector<std::pair<Handle<Box>, Vec2>> moved_;
    std::vector<std::string> dishes_;
    int taps_ = 0;
};
const InTemplates<NextLevelWindow, Window> registered("NextLevelWindow");
}  // namespace
