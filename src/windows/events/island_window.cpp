// Offers a small island for sale, and shows its pieces and price. The info button shows what the island's chests may
// contain.
#include "core/localization.h"
#include "ui/button_look.h"
#include "ui/icon.h"
#include "ui/list.h"
#include "ui/ui_manager.h"
#include "windows/shop/islander_at_side.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/treasures/chances.h"

namespace {
class IslandPiece : public ListItem<CurrencyPair> {
public:
    static void Describe(Fields<IslandPiece>& f) {
        f.Bind("piece", &IslandPiece::piece_).Bind("amount", &IslandPiece::amount_);
    }
    void OnFill() override {
        piece_->Show(Item().Currency);
        amount_->SetText("x" + std::to_string(Item().Amount));
    }

private:
    Handle<Icon> piece_;
    Handle<Label> amount_;
};
const InTemplates<IslandPiece> island_piece("IslandPiece");

class IslandMessageWindow : public Showing<IslandOffer, Popup> {
public:
    static void Describe(Fields<IslandMessageWindow>& f) {
        f.Field("heroName", &IslandMessageWindow::hero_name_)
            .Bind("#message", &IslandMessageWindow::message_)
            .Bind("#Hero", &IslandMessageWindow::hero_)
            .Bind("#ButtonBuy", &IslandMessageWindow::buy_)
            .Bind("panel/content/#Pieces/content", &IslandMessageWindow::pieces_)
            .Bind("#ButtonInfo", &IslandMessageWindow::info_)
            .Bind("#BadgeLabel", &IslandMessageWindow::badge_)
            .Handler("OnBuyClick", &IslandMessageWindow::OnBuyClick)
            .Handler("OnInfoClick", &IslandMessageWindow::OnInfoClick);
    }
    void OnShow() override {
        buys_ = false;
        SetTitle(Model().Title);
        message_->SetText(Model().Message);
        badge_->SetText(LocalizationService::Get("window.offer.title"));
        pieces_->Fill<IslandPiece>(Model().Pieces);
        info_->Owner()->SetActive(!Model().Chests.empty());
        const bool is_sold = !Model().Price.empty();
        SetText(*buy_, is_sold ? Model().Price : LocalizationService::Get("common.message.comingSoon"));
        SetColor(*buy_, is_sold ? ButtonColor::Blue : ButtonColor::Grey);
        buy_->Owner()->box->interactive = is_sold;
        hero_->Enter(hero_name_);
    }
    void OnBuyClick() {
        buys_ = true;
        Close();
    }
    void OnInfoClick() { UIService::Current()->ShowWindow(ChancesOf(Model().Title, Model().Chests)); }
    void OnClose() override { hero_->Leave(); }
    void OnClosed() override {
        Model().OnClose.Once();
        if (std::exchange(buys_, false)) Model().OnAccept.Once();
    }

private:
    std::string hero_name_ = "Leprechaun";
    Handle<Label> message_, badge_;
    Handle<IslanderAtSide> hero_;
    Handle<Button> buy_, info_;
    Handle<List> pieces_;
    bool buys_ = false;
};
const InTemplates<IslandMessageWindow, Popup> registered("IslandMessageWindow");
}  // namespace
