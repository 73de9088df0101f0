#include "windows/shop/offer_reward.h"
#include "board/piece_type.h"
#include "economy/currency_text.h"
#include "ui/ui_manager.h"
#include "world/treasures/chances.h"

static const InTemplates<OfferReward, AnyListItem> registered("OfferReward");

void OfferReward::Describe(Fields<OfferReward>& f) {
    f.Bind("#anchor", &OfferReward::icon_).Bind("#amount", &OfferReward::amount_);
    f.BindIfAny("#infoButtonContainer", &OfferReward::info_).Handler("OnClickInfo", &OfferReward::OnClickInfo);
}
void OfferReward::OnFill() {
    const auto& [currency, amount, icon] = Item();
    const int piece = PieceType::Parse(currency);
    icon_->Show(!icon.empty() ? icon : CurrencyText::Icon(currency));
    amount_->SetText((piece == PieceType::None ? "" : "x") + std::to_string(amount));
    if (info_) info_->SetActive(PieceType::Is(piece, PieceTypeFilter::Chest));
}
void OfferReward::OnClickInfo() { UIService::Current()->ShowWindow(ChancesOf(PieceType::Parse(Item().Currency))); }
