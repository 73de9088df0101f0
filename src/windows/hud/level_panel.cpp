// Shows the player's level in a star, and their experience in a bar. When the bar is full, the window for the next
// level opens at a calm moment.
#include "core/currency.h"
#include "core/localization.h"
#include "engine/scene/moves.h"
#include "engine/ui/graphic.h"
#include "engine/ui/label.h"
#include "profile/current_profile.h"
#include "profile/field_names.h"
#include "profile/user_profile.h"
#include "progress/levels.h"
#include "trade/looked_at.h"
#include "ui/hint_line.h"
#include "ui/ui_manager.h"

namespace {
constexpr auto kNextLevel = "NextLevelWindow";
constexpr int kNoNextLevel = 2'000'000'000;  // Price of the last level in the table: there is no next one.

// Returns the text on the bar, such as "3180/4500" or "8200/12k".
std::string Progress(int experience, int price) {
    const std::string have = std::to_string(std::max(0, experience)), of = std::to_string(price);
    if (price >= kNoNextLevel) return have;
    if (have.size() + 1 + of.size() < 10 || price <= 999) return have + "/" + of;
    return have + "/" + std::to_string((price + 999) / 1000) + LocalizationService::Get("common.abbreviation.kilo");
}

class LevelPanel : public Behaviour {
public:
    static void Describe(Fields<LevelPanel>& f) {
        f.Bind("star/amountLabel", &LevelPanel::level_).Bind("experience/amountLabel", &LevelPanel::label_);
        f.Bind("experience/progress", &LevelPanel::bar_).Bind("star", &LevelPanel::star_);
        f.Handler("OnClick", &LevelPanel::OnClick);
    }
    void OnEnabled() override {
        if (const auto purse = PurseService::Current())
            changes_ = purse->OnShownChanged.Connect(this, &LevelPanel::OnChanged);
        target_ = Shown(Currency::Experience);
        Write(target_);
        OfferNextLevel();
    }

    void OnClick() {
        const auto levels = GameData<LevelsDataManager>();
        if (!levels) return;
        if (levels->Price() >= kNoNextLevel) HintLine::AddError("panel.about.level.last");
        else HintLine::AddError("panel.about.level", std::max(0, levels->Price() - target_), levels->Level() + 1);
    }

private:
    static int Shown(std::string_view currency) {
        const auto purse = PurseService::Current();
        return purse ? purse->Shown(currency) : 0;
    }
    void OnChanged(std::string_view currency) {
        if (currency == Currency::Level) return Write(target_);
        if (currency != Currency::Experience) return;
        const int from = std::exchange(target_, Shown(Currency::Experience));
        Tween::Kill(this);
        // After a new level, the player has less experience: the bar fills again from 0.
        Tween(this)
            .Append(::Count(target_ < from ? 0 : from, target_, 0.5, [this](int experience) { Write(experience); }))
            .Insert(0, ScaleTo(&*star_, 1.2, 0.3))
            .Insert(0.3, ScaleTo(&*star_, 1, 0.3))
            .Ease(Ease::OutSine)
            .Call([] { OfferNextLevel(); });  // Only now, so that the player sees the full bar first.
    }
    void Write(int experience) {
        const auto levels = GameData<LevelsDataManager>();
        if (!levels) return;
        level_->SetText("<size=75>" + std::to_string(Shown(Currency::Level)) + "</size>");
        const int price = levels->Price();
        label_->SetText(Progress(experience, price));
        const float part = static_cast<float>(experience) / static_cast<float>(std::max(1, price));
        bar_->SetFillAmount(price >= kNoNextLevel ? 1 : std::clamp(part, 0.F, 1.F));
    }
    static void OfferNextLevel() {
        const auto levels = GameData<LevelsDataManager>();
        const auto queue = QueueService::Current();
        // If the window is queued already, don't queue it again: this would delay it.
        if (!queue || queue->IsActionScheduled(kNextLevel)) return;
        // Check again before the window opens: the same window may have been open until now, and have raised the level.
        const auto show = [levels] {
            const bool home = CurrentProfile()->PlayedFieldName() == GameFieldNames::MAIN_FIELD_NAME;
            if (home && levels && levels->CanLevelUp()) UIService::Current()->ShowWindow(kNextLevel);
        };
        // No pause before level 2: its window should open before the player clears the first fog.
        if (levels && levels->CanLevelUp() && Shown(Currency::Experience) >= levels->Price())
            LookedAt::Queue(kNextLevel, Always{show}, levels->Level() > 1 ? LookedAt::kWindowPause : 0);
    }
    Handle<Label> level_, label_;
    Handle<Image> bar_;
    Handle<SceneObject> star_;
    int target_ = 0;
    Connection changes_;
};
const InTemplates<LevelPanel> registered("LevelPanel");
}  // namespace
