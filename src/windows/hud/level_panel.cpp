// The star with the player's level, and the bar that fills with experience. Full, it brings the next level.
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
constexpr int kNoNextLevel = 2'000'000'000;  // the price that stands for it in the table

// "3180/4500", "8200/12k"
std::string Progress(int there, int price) {
    const std::string have = std::to_string(std::max(0, there)), of = std::to_string(price);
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
        aim_ = Shown(Currency::Experience);
        Write(aim_);
        OfferNextLevel();
    }

    void OnClick() {
        const auto levels = GameData<LevelsDataManager>();
        if (!levels) return;
        if (levels->Price() >= kNoNextLevel) HintLine::AddError("panel.about.level.last");
        else HintLine::AddError("panel.about.level", std::max(0, levels->Price() - aim_), levels->Level() + 1);
    }

private:
    static int Shown(std::string_view currency) {
        const auto purse = PurseService::Current();
        return purse ? purse->Shown(currency) : 0;
    }
    void OnChanged(std::string_view currency) {
        if (currency == Currency::Level) return Write(aim_);
        if (currency != Currency::Experience) return;
        const int from = std::exchange(aim_, Shown(Currency::Experience));
        Tween::Kill(this);
        Tween(this)  // what a level cost is gone at once, and the bar fills again
            .Append(::Count(aim_ < from ? 0 : from, aim_, 0.5, [this](int there) { Write(there); }))
            .Insert(0, ScaleTo(&*star_, 1.2, 0.3))
            .Insert(0.3, ScaleTo(&*star_, 1, 0.3))
            .Ease(Ease::OutSine)
            .Call([] { OfferNextLevel(); });  // once the bar is seen to be full
    }
    void Write(int there) {
        const auto levels = GameData<LevelsDataManager>();
        if (!levels) return;
        level_->SetText("<size=75>" + std::to_string(Shown(Currency::Level)) + "</size>");
        const int price = levels->Price();
        label_->SetText(Progress(there, price));
        const float part = static_cast<float>(there) / static_cast<float>(std::max(1, price));
        bar_->SetFillAmount(price >= kNoNextLevel ? 1 : std::clamp(part, 0.F, 1.F));
    }
    static void OfferNextLevel() {
        const auto levels = GameData<LevelsDataManager>();
        const auto queue = QueueService::Current();
        if (!queue || queue->IsActionScheduled(kNextLevel)) return;  // more stars don't put it off
        const auto show = [levels] {  // it may have been open until now, and have used up what there was
            const bool home = CurrentProfile()->PlayedFieldName() == GameFieldNames::MAIN_FIELD_NAME;
            if (home && levels && levels->CanRise()) UIService::Current()->ShowWindow(kNextLevel);
        };
        if (levels && levels->CanRise() && Shown(Currency::Experience) >= levels->Price())
            LookedAt::Then(kNextLevel, Always{show},
                           levels->Level() > 1 ? LookedAt::kBreath : 0);  // the first comes before her first fog
    }
    Handle<Label> level_, label_;
    Handle<Image> bar_;
    Handle<SceneObject> star_;
    int aim_ = 0;
    Connection changes_;
};
const InTemplates<LevelPanel> registered("LevelPanel");
}  // namespace
