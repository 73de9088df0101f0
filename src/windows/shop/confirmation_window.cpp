#include "core/currency.h"
#include "core/localization.h"
#include "ui/button_look.h"
#include "ui/confirmation.h"
#include "ui/icon.h"
#include "ui/ui_manager.h"

namespace {
class ConfirmationWindow : public Showing<Confirmation, Popup> {
public:
    static void Describe(Fields<ConfirmationWindow>& f) {
        f.Bind("#message", &ConfirmationWindow::message_)
            .Bind("#icon", &ConfirmationWindow::icon_)
            .Bind("#amount", &ConfirmationWindow::amount_)
            .Bind("#name", &ConfirmationWindow::name_)
            .Bind("#buy", &ConfirmationWindow::buy_)
            .Handler("OnClickBuy", &ConfirmationWindow::OnClickBuy);
    }
    void OnShow() override {
        accepted_ = false;
        SetTitle(Model().Title);
        message_->SetText(Model().Message);
        icon_->Show(Model().Icon);
        amount_->SetText(Model().ProductAmount);
        name_->SetText(Model().ProductName);
        const auto& price = Model().Price;
        SetText(*buy_, Format(LocalizationService::Get("common.button.buyFor", "{0}"),
                              "<sprite name=icon_" + price.Currency + ">" + std::to_string(price.Amount)));
    }
    void OnClickBuy() {
        if (std::exchange(accepted_, true)) return;
        Model().OnAccept(buy_->Owner());
        Close();
    }
    void OnClosed() override {
        icon_->Show("");
        const auto was = std::exchange(Model(), {});
        if (!accepted_) was.OnCancel();
    }

private:
    Handle<Label> message_, amount_, name_;
    Handle<Icon> icon_;
    Handle<Button> buy_;
    bool accepted_ = false;
};
const InTemplates<ConfirmationWindow, Popup> registered("ConfirmationWindow");
}  // namespace
