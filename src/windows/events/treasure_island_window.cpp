// Tells what lies under the silver mist, and where the light comes from that lifts it.
#include "board/piece_type.h"
#include "core/localization.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/message.h"
#include "ui/ui_manager.h"

namespace {
class TreasureIslandWindow : public Popup {
public:
    static void Describe(Fields<TreasureIslandWindow>& f) {
        f.Bind("#Message1", &TreasureIslandWindow::message1_)
            .Bind("#Message2", &TreasureIslandWindow::message2_)
            .Bind("#ButtonAccept", &TreasureIslandWindow::accept_)
            .Handler("OnClick", &TreasureIslandWindow::OnClick);
    }
    void OnShow() override {
        asks_ = false;
        SetTitle(LocalizationService::Get("window.TreasureIsland.title"));
        message1_->SetText(LocalizationService::Get("window.TreasureIsland.message1"));
        message2_->SetText(LocalizationService::Get("window.TreasureIsland.message2"));
        SetText(*accept_, LocalizationService::Get("common.button.show"));
    }
    void OnClick() {
        asks_ = true;
        Close();
    }
    void OnClosed() override {
        if (!std::exchange(asks_, false)) return;
        Message{.Title = LocalizationService::Get("window.TreasureIsland.hint.title"),
                .Text = LocalizationService::Get("window.TreasureIsland.hint.message"),
                .Content = "TreasureIslandHint",
                .OnAccept = Message::Nothing()}
            .Show();
    }

private:
    Handle<Label> message1_, message2_;
    Handle<Button> accept_;
    bool asks_ = false;
};
const InTemplates<TreasureIslandWindow, Popup> registered("TreasureIslandWindow");
}  // namespace
