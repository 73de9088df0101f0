// A cloud on the main screen that shows whether the server has the current save. Visible only while the game uploads or
// checks the save, if the server has a save from another device, or after an error.
#include "core/localization.h"
#include "engine/ui/controls.h"
#include "engine/ui/graphic.h"
#include "online/account_saves.h"
#include "ui/ui_manager.h"

namespace {
class ProfileSyncButton : public Behaviour {
public:
    static void Describe(Fields<ProfileSyncButton>& f) {
        f.Bind("cloud", &ProfileSyncButton::button_).Bind("cloud/face", &ProfileSyncButton::cloud_);
        f.Bind("cloud/face/arrow", &ProfileSyncButton::arrow_).Bind("cloud/face/loading", &ProfileSyncButton::loading_);
    }
    void OnCreated() override {
        button_->OnClick.Connect(this, [] {
            const auto sync = ProfileSyncService::Current();
            if (!sync || UIService::Current()->IsAnyOpen()) return;
            if (sync->GetSyncStatus() == ProfileSyncState::Error) sync->ShowMessageForLastError();
            else if (const auto saves = AccountSavesService::Current()) saves->ShowSyncDialog();
        });
    }
    void OnEnabled() override {
        const auto sync = ProfileSyncService::Current();
        if (sync) changed_ = sync->OnSyncStatusChangedEvent.Connect(this, &ProfileSyncButton::Show);
        Show(sync ? sync->GetSyncStatus() : ProfileSyncState::Unknown);
    }
    void OnDisabled() override { changed_.Stop(); }

private:
    void Show(ProfileSyncState state) {
        using enum ProfileSyncState;
        const bool is_visible =
            LoginService::IsLoggedIn() && (state == Loading || state == DataAvailable || state == Error);
        button_->Owner()->SetActive(is_visible);  // While hidden, taps reach the board.
        cloud_->SetSprite(state == Error ? "ui_cloud_red" : "ui_cloud_blue");
        arrow_->SetActive(state == DataAvailable);
        loading_->SetActive(state == Loading);
    }
    Handle<Button> button_;
    Handle<Image> cloud_;
    Handle<SceneObject> arrow_, loading_;
    Connection changed_;
};
const InTemplates<ProfileSyncButton> registered("ProfileSyncButton");
}  // namespace
