// Invites the player to connect with friends, and shows the reward for that. Nothing in the game opens this window yet.
#include "core/game_data.h"
#include "core/localization.h"
#include "economy/constants_data_manager.h"
#include "ui/button_look.h"
#include "ui/window.h"

namespace {
class FBConnectWindow : public Popup {
public:
    static void Describe(Fields<FBConnectWindow>& f) {
        f.Bind("#message", &FBConnectWindow::message_).Bind("#messageBottomLabel", &FBConnectWindow::bottom_);
        f.Bind("#btnConnect", &FBConnectWindow::connect_);
    }
    void OnCreated() override {
        connect_->OnClick.Connect(this, [this] { Close(); });
    }
    void OnShow() override {
        const auto text = [](std::string_view key) { return LocalizationService::Get(key, key); };
        const auto constants = GameData<ConstantsDataManager>();
        SetTitle(text("window.FBConnect.title"));
        message_->SetText(Format(text("window.FBConnect.message"),
                                 Format("<sprite name=icon_Coins>{0}", constants ? constants->FBConnectReward : 0)));
        bottom_->SetText(text("window.FBConnect.messageBottom"));
        SetText(*connect_, text("common.button.connect"));
    }

private:
    Handle<Label> message_, bottom_;
    Handle<Button> connect_;
};
const InTemplates<FBConnectWindow, Popup> registered("FBConnectWindow");
}  // namespace
