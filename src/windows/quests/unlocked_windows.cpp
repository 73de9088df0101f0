// Windows that celebrate a new islander, a new wonder, a complete set, or a new piece of a season. A tap or the back
// key gives the reward and closes the window.
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/audio_service.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "engine/app/application.h"
#include "engine/scene/moves.h"
#include "pieces/reward_value.h"
#include "publisher/reporting.h"
#include "quests/islander_view.h"
#include "quests/islanders.h"
#include "quests/quest_dialogs.h"
#include "ui/ui_manager.h"
#include "windows/hud/main_window.h"

namespace {
template <class Model>
class UnlockedWindow : public Showing<Model, Window> {
public:
    void OnCreated() override {
        this->Owner()->Find("backLayer")->template Get<Button>()->OnClick.Connect(this, [this] { OnBack(); });
    }
    void OnShow() override {
        PlaySound(SoundId::PopupUnlocked);
        may_tap_ = false;
        const auto rewards = Rewards();
        Text("#RewardsLabel", rewards.empty() ? ""
                                              : Format(LocalizationService::Get("common.message.reward", "{0}"), "") +
                                                    "   " + RewardValue::Text(rewards, "   "));
        if (this->Model().Piece > 0) Fill(this->Model().Piece);
        if (const auto main = UIService::Current()->GetShowed<MainWindow>()) main->FadeSides(false);
        this->Owner()->box->SetAlpha(0);
        Tween(this).Append(FadeTo(this->Owner()->box, 1, 0.3));
    }
    void OnOpened() override { may_tap_ = true; }
    void OnBack() override {
        if (!std::exchange(may_tap_, false)) return;
        const Later<> close{this, [this, thanks = bool(this->Model().Quest)] {
                                if (thanks) GorrinEvents::Send("quest_complete");
                                this->Close();
                            }};
        if (const auto flight = std::exchange(this->Model().Flight, {}))
            return flight->Fly(Application::Size() * 0.5, close);
        const auto rewards = Rewards();
        if (const auto quest = this->Model().Quest) {
            quest->SetClaimedState();
            GameData<QuestsDataManager>()->FinishQuest(quest->Id);
        }
        CurrencyHelper::Grant(rewards)->Fly(Application::Size() * 0.5, close);
        AnalyticsService::Current()->SendPurchase("screen_quest", ReportedAs(), {}, rewards);
    }
    void OnClose() override {
        if (const auto main = UIService::Current()->GetShowed<MainWindow>()) main->FadeSides(true);
        Tween(this).Append(FadeTo(this->Owner()->box, 0, this->close_seconds));
    }
    // Gives the reward if the window was closed without a tap, as when the player leaves the island.
    void OnClosed() override {
        const auto quest = std::exchange(this->Model(), {}).Quest;
        if (quest && quest->State == QuestState::Completed) QuestDialogs::FastCompleteQuest(*quest);
    }

protected:
    virtual void Fill(int piece) = 0;
    virtual std::string ReportedAs() { return PieceType::Parse(this->Model().Piece); }
    void Text(const char* label, const std::string& text) {
        this->Owner()->Find(label)->template Get<Label>()->SetText(text);
    }
    void Picture(const char* container, int piece, Vec2 size) {
        SceneObject* place = this->Owner()->Find(container);
        SceneObject* picture = place->Find("thing") ? place->Find("thing") : place->AddChild("thing");
        auto* box = picture->GetOrAdd<Box>();
        box->SetPivot({0.5F, 0});
        box->SetSize(size);
        auto* image = picture->GetOrAdd<Image>();
        image->SetShape(Image::Shape::Fitted);
        image->SetSprite(PieceType::Parse(piece));
    }
    static std::string NameOf(int piece) {
        const auto key = "piece.name." + PieceType::Parse(piece);
        return "<color=#FFE45C>" + LocalizationService::Get(key, key) + "</color>";
    }

private:
    std::vector<CurrencyPair> Rewards() {
        return this->Model().Quest ? this->Model().Quest->Rewards() : this->Model().Rewards;
    }
    bool may_tap_ = false;
};

class CharacterUnlockedWindow : public UnlockedWindow<CharacterUnlocked> {
public:
    static void Describe(Fields<CharacterUnlockedWindow>&) {}
    void Fill(int piece) override {
        const auto* islander = Islander::ByPiece(piece);
        Text("#CharacterNameLabel", NameOf(piece));
        Owner()->Find("ribbon/header")->Get<Label>()->SetText(LocalizationService::Get("character.unlocked"));
        auto* place = Owner()->Find("#UnlockedCharacterContainer");
        if (!view_) {
            view_ = UIService::Current()->PoolContainer().Create<IslanderView>("ui/islander");
            place->AddChild(Share(view_->Owner()), Keep::Nothing);
            view_->Owner()->SetScale({1.2F, 1.2F, 1});
        }
        if (islander) view_->Show(islander->Id, CharacterSide::Right, CharacterEmotion::Unlock);
    }

private:
    std::string ReportedAs() override { return "item1"; }
    Handle<IslanderView> view_;
};
const InTemplates<CharacterUnlockedWindow, Window> character("CharacterUnlockedWindow");

class MonumentUnlockedWindow : public UnlockedWindow<MonumentUnlocked> {
public:
    static void Describe(Fields<MonumentUnlockedWindow>&) {}
    void Fill(int piece) override {
        Text("#MegaHeader", LocalizationService::Get("monument.unlocked"));
        Text("#MonumentNameLabel", NameOf(piece));
        Picture("#UnlockedMonumentContainer", piece, {640, 620});
    }
};
const InTemplates<MonumentUnlockedWindow, Window> monument("MonumentUnlockedWindow");

class ItemUnlockedWindow : public UnlockedWindow<ItemUnlocked> {
public:
    static void Describe(Fields<ItemUnlockedWindow>&) {}
    void Fill(int piece) override {
        Text("#HeaderLabel1", LocalizationService::Get(Model().Quest ? "window.unlocked.title.extra"
                                                                     : "window.unlocked.title.seasonal"));
        Text("#HeaderLabel2", LocalizationService::Get("window.unlocked.message"));
        Text("#NameLabel", NameOf(piece));
        Picture("#UnlockedItemContainer", piece, {430, 410});
    }
};
const InTemplates<ItemUnlockedWindow, Window> item("ItemUnlockedWindow");
}  // namespace
