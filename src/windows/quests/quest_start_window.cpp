// The window in which islanders offer new quests and thank for completed ones. The thanks include the reward. If
// another quest is completed, or new ones can be offered, the next conversation follows at once. New quests are shown
// as cards. At the end, their pictures fly to the list of quests on the main screen.
#include <set>
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/haptic_feedback.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "engine/base/clock.h"
#include "engine/base/utf8.h"
#include "engine/draw/renderers.h"
#include "engine/scene/frame.h"
#include "engine/scene/moves.h"
#include "engine/system/random.h"
#include "publisher/reporting.h"
#include "quests/quest_dialogs.h"
#include "ui/ui_manager.h"
#include "windows/hud/main_window.h"
#include "windows/quests/quest_list.h"
#include "windows/quests/talk_stage.h"

namespace {
constexpr std::size_t kMostCards = 3;
// Heights. kScroll: the parchment with one card. kCard: a single card. kSmallCard: each card if there are several.
constexpr float kScroll = 350, kCard = 176, kSmallCard = 132, kGap = 10;

class QuestCard : public Behaviour {
public:
    static void Describe(Fields<QuestCard>& f) {
        f.Bind("message", &QuestCard::message_).Bind("quest", &QuestCard::picture_);
    }
    void Show(const QuestEntity& quest) {
        id_ = quest.Id;
        message_->SetText(quest.FirstTask() ? quest.FirstTask()->GetLocalizedTitle() : "");
        picture_->Show(quest, false);
        picture_->Owner()->SetActive(true);
    }
    void SetHeight(float height) {
        const float part = height / kCard;
        Owner()->box->SetSize({Owner()->box->Size().x, height});
        picture_->Owner()->SetScale({part, part, 1});
        message_->Owner()->box->SetInsets({40 + picture_->Owner()->box->Size().x * part, 23 * part, 46, 21 * part});
    }
    const std::string& QuestId() const { return id_; }
    SceneObject& Picture() const { return *picture_->Owner(); }

private:
    std::string id_;
    Handle<Label> message_;
    Handle<QuestPicture> picture_;
};
const InTemplates<QuestCard> card("QuestCard");

// Texts for quests without a conversation of their own. Each text is used once before any is repeated, and never twice
// in a row.
class CommonLines {
public:
    explicit CommonLines(std::string key) : key_(std::move(key)) {}
    std::string Next() {
        if (left_.empty()) {
            int n = 1;
            do left_.push_back(key_ + std::to_string(n));
            while (LocalizationService::Current()->IsExists(key_ + std::to_string(++n)));
            Random::Shared().Shuffle(left_);
            if (left_.back() == last_) std::swap(left_.front(), left_.back());
        }
        last_ = left_.back();
        left_.pop_back();
        return last_;
    }

private:
    std::string key_, last_;
    std::vector<std::string> left_;
};

class QuestStartWindow : public Showing<QuestTalk, Window> {
public:
    static void Describe(Fields<QuestStartWindow>& f) {
        f.Bind("back", &QuestStartWindow::back_).Bind("talk", &QuestStartWindow::stage_);
        f.Bind("talk/cards/scroll", &QuestStartWindow::scroll_)
            .Bind("talk/cards/scroll/cards", &QuestStartWindow::cards_);
    }
    void OnCreated() override {
        back_->OnDown.Connect(this, [this] { OnBack(); });
        stage_->OnStarted.Connect(this, &QuestStartWindow::OnStarted);
        stage_->OnShown.Connect(this, &QuestStartWindow::OnShown);
        stage_->OnFinished.Connect(this, &QuestStartWindow::OnFinished);
    }

    void OnShow() override {
        TakeCards();
        may_tap_ = false;
        thanks_first_ = bool(Model().Completed);
        Owner()->box->catches = true;
        Tween::Kill(this);
        for (const auto& part : {back_->Owner(), stage_->Owner()}) part->box->SetAlpha(1);
        Owner()->box->SetAlpha(HasNothingToSay() ? 1 : 0);
        if (HasNothingToSay()) return;
        Tween(this).Tagged(kBegins).Call([this] {
            FadeMainScreen(false);
            Tween(this).Append(FadeTo(Owner()->box, 1, 0.3));
            Play(false);
        });
    }
    void OnBack() override {  // Also called when the player taps.
        // In seconds. Taps this soon after the window or its cards have appeared are ignored: they were meant for
        // something else.
        constexpr double kTooSoon = 0.8;
        if (Clock::RealNow() - began_ < kTooSoon) return;
        Tween::Kill(back_);
        if (may_tap_) stage_->Tap();
        else if (HasNothingToSay() && shown_.empty()) Close();
    }
    void OnClose() override {
        Tween::Kill(kBegins);
        Tween::Kill(back_);
        FadeMainScreen(true);
        Tween(this).Append(FadeTo(Owner()->box, 0, close_seconds));
    }
    void OnClosed() override {
        if (const auto quest = Model().Completed) QuestDialogs::FastCompleteQuest(*quest);
        // Starts the offered quests even if the conversation was cut short or showed no cards.
        StartQuests();
        if (std::exchange(thanks_first_, false)) GorrinEvents::Send("quest_complete");
        // The reward may still be flying. When it arrives, the closed window must not begin another conversation.
        was_paid_ = false;
        if (const auto list = QuestList::Shown()) list->ShowAll();
        stage_->Clear();
        TakeCards();
        Model() = {};
    }

private:
    bool HasNothingToSay() {
        return !Model().Completed && Model().Offer.QuestIds.empty() && Model().Conversation.empty() && !was_paid_;
    }
    void Play(bool goes_on) {
        const auto talk = FindTalk();
        if (!talk) {
            LogBook::Error("There is no conversation named " + Model().Conversation);
            return Close();
        }
        if (Model().Completed) {
            PlaySound(SoundId::QuestCompleted);
            HapticFeedback::ShowQuestCompleted();
        }
        if (!goes_on) began_ = Clock::RealNow();
        stage_->Play(talk, goes_on);
    }

    std::shared_ptr<const ConversationScenario> FindTalk() {
        const auto talks = GameData<ConversationsDataManager>();
        if (!Model().Conversation.empty()) return talks->BuildScenario(Model().Conversation);
        const auto& quest = Model().Completed;
        if (auto talk = talks->BuildScenario(quest ? quest->Id : Model().Offer.StarterId)) return talk;
        const auto talk = std::make_shared<ConversationScenario>();
        talk->ConversationCharacters.emplace("LeftInner", "SleepingBeauty");
        auto& line = talk->Actions.emplace_back();
        line.CharacterId = "SleepingBeauty";
        line.Message = (quest ? thanks_ : offers_).Next();
        line.BubbleView = quest ? "UICharacterBubbleQuestCompletedView" : "UICharacterBubbleMessageView";
        if (quest) {
            line.Emotion = CharacterEmotion::Happy;
            line.AllowTeleType = false;
            line.QuestId = quest->Id;
            auto& reward = talk->Actions.emplace_back();
            reward.What = ConversationAction::Kind::ProvideReward;
            reward.QuestId = quest->Id;
        } else {
            line.QuestIds = Model().Offer.QuestIds;
        }
        return talk;
    }

    void OnStarted(const ConversationAction& action) {
        may_tap_ = false;
        if (!action.QuestIds.empty()) ShowCards();
    }
    void OnShown(const ConversationAction& action) {
        if (action.What == ConversationAction::Kind::ProvideReward) return ProvideReward();
        may_tap_ = true;
        // Thanks continue by themselves once the player has had time to read them. Other conversations wait for a tap.
        if (!Model().Completed) return;
        constexpr double kLook = 2.5, kLetter = 0.05;  // In seconds. kLetter: for each letter.
        const auto letters = static_cast<double>(Characters(LocalizationService::Get(action.Message)).size());
        Tween(this).Tagged(back_).Wait(kLook + kLetter * letters).Call([this] { stage_->Next(); });
    }
    void OnFinished() {
        may_tap_ = false;
        if (std::exchange(was_paid_, false)) {
            Model().Completed = QuestDialogs::NextToThankFor();
            if (!Model().Completed) Model().Offer = GameData<QuestsDataManager>()->CheckConditions();
            if (Model().Completed || !Model().Offer.QuestIds.empty()) return Play(true);
        }
        if (shown_.empty()) Close();
        else FlyToTheirPlaces();
    }

    void ProvideReward() {
        const auto quest = std::exchange(Model().Completed, nullptr);
        const auto rewards = quest ? quest->Rewards() : std::vector<CurrencyPair>();
        was_paid_ = true;
        const auto analytics = AnalyticsService::Current();
        if (quest) {
            analytics->SendQuest(quest->Id, true);
            quest->SetClaimedState();
            GameData<QuestsDataManager>()->FinishQuest(quest->Id);
        }
        CurrencyHelper::Grant(rewards)->Fly(stage_->BubbleOnScreen(), {this, [this] { stage_->Next(); }});
        analytics->SendPurchase("screen_quest", "item1", {}, rewards);
    }
    void StartQuests() {
        const auto quests = std::exchange(Model().Offer.QuestIds, {});
        GameData<QuestsDataManager>()->StartQuests(quests);
        for (const auto& quest : quests) AnalyticsService::Current()->SendQuest(quest, false);
    }

    void ShowCards() {
        TakeCards();
        began_ = Clock::RealNow();
        PlaySound(SoundId::QuestNew);
        scroll_->SetActive(true);
        for (const auto& id : Model().Offer.QuestIds) {
            const auto quest = GameData<QuestsDataManager>()->InstantiateQuest(id);
            const auto card = quest && shown_.size() < kMostCards
                                  ? UIService::Current()->PoolContainer().Create<QuestCard>("ui/quest_card")
                                  : nullptr;
            if (!card) continue;
            cards_->AddChild(Share(card->Owner()), Keep::Nothing);
            card->Show(*quest);
            shown_.push_back(card);
        }
        if (shown_.empty()) return scroll_->SetActive(false);
        const float height = shown_.size() > 1 ? kSmallCard : kCard;
        const float more = (height + kGap) * static_cast<float>(shown_.size()) - kCard - kGap;
        scroll_->box->SetSize({scroll_->box->Size().x, kScroll + more});
        stage_->RaiseBubbles(more);
        scroll_->SetScale({1, 0, 1});
        Tween unrolls(this);
        unrolls.Append(ScaleTo(scroll_.Get(), 1, 0.35).Ease(Ease::OutBack));
        double lands = 0.2;
        for (const auto& card : shown_) {
            card->SetHeight(height);
            card->Owner()->SetScale({0, 0, 1});
            unrolls.Insert(lands, ScaleTo(card->Owner(), 1, 0.35).Ease(Ease::OutBack));
            lands += 0.05;
        }
    }
    void TakeCards() {
        for (const auto& card : std::exchange(shown_, {})) UIService::Current()->PoolContainer().Return(*card->Owner());
        scroll_->SetActive(false);
        stage_->RaiseBubbles(0);
    }

    void FlyToTheirPlaces() {
        StartQuests();
        // In seconds. A quick second tap is still meant for the conversation, and must not reach the board.
        constexpr double kSecondTap = 0.4;
        Tween(this).Wait(kSecondTap).Call([this] { Owner()->box->catches = false; });
        const auto list = QuestList::Shown();
        double last = 0;
        for (std::size_t i = 0; list && i < shown_.size(); ++i) {
            const auto button = list->ButtonOf(shown_[i]->QuestId());
            if (!button) continue;
            button->ExpectIcon();
            last = 0.1 * static_cast<double>(i);
            // Waits until the end of the frame, when the list has moved the button to its place.
            Frame::AtEnd({this, [this, card = shown_[i], button, last] {
                              if (card && button) Fly(*card, *button, last);
                          }});
        }
        FadeMainScreen(true);
        for (const auto& part : {back_->Owner(), stage_->Owner()}) Tween(this).Append(FadeTo(part->box, 0, 0.5));
        Tween(this).Wait(last + kFlight + 0.3).Call([this] { Close(); });
    }
    // The quest's picture comes closer first, then flies to the button in an arc. `after`: delay in seconds.
    void Fly(QuestCard& card, QuestButton& button, double after) {
        auto* picture = UIService::Current()->PoolContainer().Take("ui/quest_picture");
        Owner()->AddChild(Share(picture), Keep::Nothing);
        picture->Get<QuestPicture>()->Show(*GameData<QuestsDataManager>()->GetActiveQuestById(card.QuestId()), false);
        picture->SetWorldPosition(button.Middle());
        const Vec3 to = picture->Position();
        picture->SetWorldPosition(card.Picture().box->InWorld({0.5F, 0.5F}));
        picture->SetScale(card.Picture().Scale());
        card.Picture().SetActive(false);
        const Vec3 from = picture->Position();
        const auto fly = [&](SceneObject* o) {
            Tween(this)
                .Wait(after)
                .Append(MoveTo(o, from + Vec3{70, -50, 0}, 0.3).Ease(Ease::OutSine))
                .Append(JumpTo(o, to, 150, 1, 0.85).Ease(Ease::OutSine));
        };
        fly(picture);
        // Sparks fly behind the picture.
        if (auto* sparks = UIService::Current()->PoolContainer().Take("ui/quest_sparks")) {
            Owner()->AddChild(Share(sparks), Keep::Nothing);
            sparks->SetSiblingIndex(static_cast<std::ptrdiff_t>(picture->SiblingIndex()));
            sparks->SetPosition(from);
            sparks->SetScale({0, 0, 1});
            fly(sparks);
            Tween(this)
                .Wait(after)
                .Append(ScaleTo(sparks, 1.2, 0.3))
                .Append(ScaleTo(sparks, 1, 0.85))
                .Call([sparks = Handle<SceneObject>(sparks)] {
                    if (!sparks) return;
                    Particles::FadeAway(*sparks, 0.2F);
                    UIService::Current()->PoolContainer().Return(*sparks, 0.35);
                });
        }
        Tween(this)
            .Wait(after)
            .Append(ScaleTo(picture, 1.5, 0.3))
            .Insert(after + 0.3, ScaleTo(picture, 0.6, 0.85))
            .Insert(after + 0.3, TurnTo(picture, {0, 0, 35}, 0.3))  // Tilts during the flight, and arrives upright.
            .Insert(after + 0.6, TurnTo(picture, {}, 0.55))
            .Call([picture = Handle<SceneObject>(picture), button = Handle<QuestButton>(&button)] {
                if (picture) UIService::Current()->PoolContainer().Return(*picture);
                if (button) button->Land();
            });
    }
    static void FadeMainScreen(bool visible) {
        if (const auto main = UIService::Current()->GetShowed<MainWindow>()) main->FadeSides(visible);
    }

    static constexpr double kFlight = 1.15;
    static constexpr auto kBegins = "a quest's talk begins";
    Handle<Button> back_;
    Handle<TalkStage> stage_;
    Handle<SceneObject> scroll_, cards_;
    std::vector<Handle<QuestCard>> shown_;
    CommonLines offers_{"conversation.common.message"}, thanks_{"conversation.common.quest.complete"};
    bool may_tap_ = false, was_paid_ = false, thanks_first_ = false;
    double began_ = 0;
};
const InTemplates<QuestStartWindow, Window> registered("QuestStartWindow");
}  // namespace
