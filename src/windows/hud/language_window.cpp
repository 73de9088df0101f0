// Shows the languages of the game as flags. A click on one changes all texts at once, and reloads the island.
#include "core/localization.h"
#include "engine/ui/graphic.h"
#include "fields/travel.h"
#include "ui/list.h"
#include "ui/ui_manager.h"

namespace {
class LanguageButton : public ListItem<std::string> {
public:
    static void Describe(Fields<LanguageButton>& f) {
        f.Bind("#langName", &LanguageButton::flag_).Bind("#buttonBack", &LanguageButton::back_);
        f.Bind("face/chosen", &LanguageButton::chosen_);
        f.Handler("OnClick", &LanguageButton::Select);
    }
    void OnFill() override {
        const bool is_now = Item() == LocalizationService::Current()->CurrentLocalization();
        flag_->SetSprite("Lang_" + Item());
        back_->SetSprite(is_now ? "ui_button_orange" : "ui_button_cream");
        chosen_->SetActive(is_now);
        Owner()->box->interactive = !is_now;
    }

private:
    Handle<Image> flag_, back_;
    Handle<SceneObject> chosen_;
};
const InTemplates<LanguageButton> button("LanguageButton");

class ChooseLanguageWindow : public Popup {
public:
    static void Describe(Fields<ChooseLanguageWindow>& f) { f.Bind("#content", &ChooseLanguageWindow::languages_); }
    void OnCreated() override { languages_->OnSelect.Connect(this, &ChooseLanguageWindow::Choose); }
    void OnShow() override {
        SetTitle(LocalizationService::Get("window.chooseLanguage.title"));
        languages_->Fill<LanguageButton>(LocalizationService::Current()->SupportedLanguages());
        chosen_ = false;
    }

private:
    void Choose(int index) {
        if (std::exchange(chosen_, true)) return;  // Ignores further taps: the language is changing already.
        const auto texts = LocalizationService::Current();
        if (texts->SwitchLocalization(texts->SupportedLanguages()[static_cast<std::size_t>(index)]))
            TravelService::Current()->ChangeLanguage();
        else chosen_ = false;
    }
    Handle<List> languages_;
    bool chosen_ = false;
};
const InTemplates<ChooseLanguageWindow, Popup> registered("ChooseLanguageWindow");
}  // namespace
