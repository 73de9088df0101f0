// Window of an offer that is opened from the main screen. It shows the rewards line by line, and how much cheaper the
// offer is than the shop.
#include <cmath>
#include "board/piece_type.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "pieces/pieces_data_manager.h"
#include "ui/icon.h"
#include "ui/ui_manager.h"
#include "windows/shop/offer_popup.h"
#include "world/treasures/chances.h"

namespace {
class OfferWindow : public Showing<PlainOffer, OfferPopup> {
public:
    static void Describe(Fields<OfferWindow>& f) {
        f.Bind("#anchor", &OfferWindow::picture_).Bind("#product", &OfferWindow::goods_);
        f.Bind("#name", &OfferWindow::name_).Bind("#badge", &OfferWindow::badge_);
        f.Bind("#info", &OfferWindow::info_).Handler("OnClickInfo", &OfferWindow::OnClickInfo);
    }
    void OnShow() override {
        const auto* def = Follow(Model().Uid);
        if (!def) return;
        SetTitle(LocalizationService::Get("window.offer.title"));
        picture_->Show(def->OfferIcon);
        name_->SetText(LocalizationService::Get("window.specialoffer." + def->BaseUid() + ".title"));
        std::string lines;
        for (const auto& pair : def->Rewards()) lines += (lines.empty() ? "" : "\n") + Line(pair);
        goods_->SetText(lines);
        chests_ = ChestsAmong(def->Rewards());
        info_->SetActive(!chests_.empty());
        const double worth = def->SaleDef ? def->SaleDef->Value : 1;  // The goods are worth this many times the price.
        badge_->SetActive(worth > 1);
        sale_->SetText(Format("-{0}%", std::lround(100 - 100 / worth)));
    }
    void OnClose() override { Unfollow(); }
    void OnClickInfo() { UIService::Current()->ShowWindow(ChancesOf(name_->Text(), chests_)); }

private:
    static std::string Line(const CurrencyPair& pair) {
        const bool crystals = pair.Currency == Currency::Crystals;
        const auto* piece = GetPieceDef(PieceType::Parse(pair.Currency));
        return Format(
            "<font=\"POETSENONE-REGULAR SDF\" material=\"POETSENONE-REGULAR {0}\"><gradient=\"{1}\">"
            "<mspace=1.22em><sprite name={2}></mspace>{3}</gradient></font>{4}",
            crystals ? "OfferCrystalFinal" : "OfferOtherFinal",
            crystals ? "OfferHardCurrencyGradient" : "OfferOtherCurrencyGradient", CurrencyText::Icon(pair.Currency),
            pair.Amount, piece ? "\n<size=42%>" + piece->Name() + "</size>" : "");
    }
    Handle<Icon> picture_;
    Handle<Label> name_, goods_;
    Handle<SceneObject> badge_, info_;
    std::vector<int> chests_;
};
const InTemplates<OfferWindow, OfferPopup> registered("OfferWindow");
}  // namespace
