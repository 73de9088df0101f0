// The settings. The volumes of sound and music are saved on the device, for all players. If a web page has no address,
// its button is hidden.
#include "bridge/facades.h"
#include "core/addresses.h"
#include "core/internet_monitor.h"
#include "core/localization.h"
#include "core/settings.h"
#include "economy/store.h"
#include "engine/ui/graphic.h"
#include "online/account_saves.h"
#include "online/social_save.h"
#include "profile/user_settings.h"
#include "ui/button_look.h"
#include "ui/message.h"
#include "ui/ui_manager.h"
#include "windows/hud/help.h"
#include "windows/hud/version_message.h"

namespace {
constexpr float kAudible = 0.1F;  // Lower volumes count as off.

class SettingsWindow : public Popup {
public:
    static void Describe(Fields<SettingsWindow>& f) {
        f.Bind("#message", &SettingsWindow::message_).Bind("#versionLabel", &SettingsWindow::version_);
        f.Bind("#soundLabel", &SettingsWindow::sound_label_).Bind("#btnSound", &SettingsWindow::sound_);
        f.Bind("#musicLabel", &SettingsWindow::music_label_).Bind("#btnMusic", &SettingsWindow::music_);
        f.Bind("#languageLabel", &SettingsWindow::language_label_);
        f.Bind("#btnLanguageLangImage", &SettingsWindow::flag_).Bind("#btnRestore", &SettingsWindow::restore_);
        f.Bind("#btnCredits", &SettingsWindow::credits_).Bind("#btnSupport", &SettingsWindow::support_);
        f.Bind("#btnTermsOfUse", &SettingsWindow::terms_).Bind("#btnPolicy", &SettingsWindow::policy_);
        f.Bind("#switches", &SettingsWindow::switches_).Bind("#account", &SettingsWindow::account_);
        f.Bind("#profileLabel", &SettingsWindow::profile_).Bind("#btnLogin", &SettingsWindow::login_);
        f.Bind("#messageLabel", &SettingsWindow::offer_).Bind("#messageLabelUGui", &SettingsWindow::player_);
        f.Handler("OnClickLogin", &SettingsWindow::OnClickLogin);
        f.Handler("OnClickLanguage", &SettingsWindow::OnClickLanguage);
        f.Handler("OnClickVersion", &SettingsWindow::OnClickVersion);
        f.Handler("OnClickRestore", &SettingsWindow::OnClickRestore);
        f.Handler("OnClickCredits", &SettingsWindow::OnClickCredits);
        f.Handler("OnClickSupport", &SettingsWindow::OnClickSupport);
        f.Handler("OnClickTermsOfUse", &SettingsWindow::OnClickTermsOfUse);
        f.Handler("OnClickPolicy", &SettingsWindow::OnClickPolicy);
    }
    void OnShow() override {
        MakeRoom(LoginService::Current() ? 592 : 1196);
        const auto& pages = Addresses::Get();
        support_->Owner()->SetActive(!pages.Support.empty() || !pages.Backend.empty());
        terms_->Owner()->SetActive(!pages.Terms.empty());
        policy_->Owner()->SetActive(!pages.Privacy.empty());
        version_->SetText("v" + QvVersion::Get().ProductionVersion());
        Switch(*sound_, "Sound", sound_changed_);
        Switch(*music_, "Music", music_changed_);
        language_changed_ =
            LocalizationService::Current()->OnLocalizationChangedEvent.Connect(this, &SettingsWindow::ShowTexts);
        ShowTexts();
    }
    void OnClose() override { language_changed_.Stop(); }

private:
    void Switch(Toggle& toggle, const char* tag, Connection& changed) {
        changed.Stop();
        toggle.SetOn(UserSettingsComponent::GetVolume(tag) > kAudible);
        changed =
            toggle.OnChange.Connect(this, [tag](bool on) { UserSettingsComponent::SetVolume(tag, on ? 1.0F : 0.0F); });
    }
    void ShowTexts() {
        const auto text = [](const char* key) {
            return LocalizationService::Get(std::string("window.settings.") + key);
        };
        SetTitle(text("title"));
        message_->SetText(text("message"));
        sound_label_->SetText(text("sound"));
        music_label_->SetText(text("music"));
        language_label_->SetText(LocalizationService::Get("window.chooseLanguage.title"));
        SetText(*restore_, text("button.restore"));
        restore_->Owner()->SetActive(bool(StoreService::Current()));
        SetText(*credits_, text("button.credits"));
        SetText(*support_, text("button.support"));
        SetText(*terms_, text("button.termsOfUse"));
        SetText(*policy_, text("button.policy"));
        flag_->SetSprite("Lang_" + LocalizationService::Current()->CurrentLocalization());
        ShowAccount();
    }
    // Sets the width of the switches. If the player can sign in, the account is shown beside them.
    void MakeRoom(float width) {
        constexpr float kMargin = 36, kWide = 1000;
        switches_->SetSize({width, switches_->Size().y});
        for (const auto& row : switches_->Owner()->Children()) row->box->SetSize({width - kMargin, row->box->Size().y});
        language_label_->Owner()->SetActive(width > kWide);
        account_->SetActive(width < kWide);
    }
    void ShowAccount() {
        const auto login = LoginController::Current();
        if (!login) return;
        const auto text = [](std::string_view key) { return LocalizationService::Get(key, key); };
        const bool known = login->IsLoggedIn();
        const auto save = Saved<SocialSaveComponent>();
        const bool gift = !save || !save->LoginRewardObtained;
        profile_->SetText(text("window.settings.button.profile"));
        SetText(*login_, text(known ? "social.button.logout" : "social.button.connect"));
        // The sign-out button is cream, so that it doesn't invite taps. The sign-in button is green.
        SetColor(*login_, known ? ButtonColor::Cream : ButtonColor::Green);
        offer_->Owner()->SetActive(!known);
        // The template of `player_` switches off text tags, as players choose their names.
        player_->Owner()->SetActive(known);
        offer_->SetText(gift ? Format(text("window.settings.login.description.reward"), LoginRewardAsString())
                             : text("window.settings.login.description.no.reward"));
        player_->SetText(login->DisplayName() + "\nID " + login->SupportId());
    }
    void OnClickLogin() {
        const auto login = LoginController::Current();
        if (!login->IsLoggedIn()) return login->LogIn("settings");
        if (!AccountSaves::IsAccountSavePlayed()) Close();
        AccountSavesService::Current()->LogOut();
    }
    void OnClickLanguage() { UIService::Current()->ShowWindow("ChooseLanguageWindow"); }
    void OnClickVersion() { TellVersion(); }
    void OnClickRestore() {
        StoreService::Current()->Restore(
            {this, [this](bool found) {
                 if (found) Close();
                 else Message::Tell(LocalizationService::Get("window.settings.restore.error.message"));
             }});
    }
    void OnClickCredits() {
        UIService::Current()->ShowWindow("CreditsWindow");
        Close();
    }
    void OnClickSupport() { Open(&AskForHelp); }
    void OnClickTermsOfUse() { Open(KVOSDK::kvoManager::showTerms); }
    void OnClickPolicy() { Open(KVOSDK::kvoManager::showPrivacy); }
    static void Open(void (*page)()) {
        if (InternetMonitorService::IsOffline()) Message::TellNoInternet();
        else page();
    }

    Handle<Label> message_, version_, sound_label_, music_label_, language_label_;
    Handle<Label> profile_, offer_, player_;
    Handle<Box> switches_;
    Handle<SceneObject> account_;
    Handle<Toggle> sound_, music_;
    Handle<Image> flag_;
    Handle<Button> restore_, credits_, support_, terms_, policy_, login_;
    Connection sound_changed_, music_changed_, language_changed_;
};
const InTemplates<SettingsWindow, Popup> registered("SettingsWindow");
}  // namespace
