// Window that sells a piece from a balloon (world/sky/clone_balloons.h).
#include "board/piece_type.h"
#include "core/analytics.h"
#include "core/localization.h"
#include "economy/currency_helper.h"
#include "economy/currency_text.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/ui_manager.h"
#include "world/sky/clone_balloons.h"

namespace {
class CloneWindow : public Showing<CloneOffer, Popup> {
public:
    static void Describe(Fields<CloneWindow>& f) {
        f.Bind("#MessageLabel", &CloneWindow::message_)
            .Bind("#PieceAnchor", &CloneWindow::piece_)
            .Bind("#NameLabel", &CloneWindow::name_)
            .Bind("#Sale", &CloneWindow::sale_)
            .Bind("#ButtonBuy", &CloneWindow::buy_)
            .Handler("OnClickBuy", &CloneWindow::OnClickBuy);
    }
    void OnShow() override {
        bought_ = false;
        const std::string piece = PieceType::Parse(Model().Piece);
        SetTitle(LocalizationService::Get("window.clone.offer.title"));
        message_->SetText(LocalizationService::Get("window.clone.offer.message"));
        name_->SetText(LocalizationService::Get("piece.name." + piece, piece));
        piece_->Show(piece);
        sale_->SetActive(Model().IsSale);
        SetText(*buy_, Format(LocalizationService::Get("common.button.buyFor"), CurrencyText::Of(Model().Price())));
    }
    void OnClickBuy() {
        if (bought_ || !CurrencyHelper::IsCanPurchase(Model().Price(), true)) return;
        bought_ = true;
        Close();
    }
    // Takes the price here, not in OnClickBuy(). OnBought() gives the piece right afterwards, so a save has both
    // changes or neither.
    void OnClosed() override {
        piece_->Show("");
        const CloneOffer offer = std::exchange(Model(), {});
        const CurrencyPair price = offer.Price();
        if (!std::exchange(bought_, false) || (price.Amount > 0 && !CurrencyHelper::Spend(price)))
            return offer.OnLeft();
        AnalyticsService::Current()->SendPurchase("screen_clone_offer", PieceType::Parse(offer.Piece), {price}, {});
        offer.OnBought();
    }

private:
    Handle<Label> message_, name_;
    Handle<Icon> piece_;
    Handle<SceneObject> sale_;
    Handle<Button> buy_;
    bool bought_ = false;
};
const InTemplates<CloneWindow, Popup> registered("CloneWindow");
}  // namespace
