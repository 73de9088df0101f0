#include "windows/quests/codex_item.h"
#include "board/piece_type.h"
#include "core/localization.h"

namespace {
const InTemplates<CodexItemView> registered("CodexItemView");
constexpr Vec2 kAlone{208, 158}, kWithCaption{184, 232};
constexpr Color kShadow{0.25F, 0.14F, 0.1F, 0.55F};
}  // namespace

void CodexItemView::Describe(Fields<CodexItemView>& f) {
    f.Bind("#Piece", &CodexItemView::piece_);
    f.Bind("#(?)", &CodexItemView::question_).Bind("#Shine", &CodexItemView::shine_);
    f.Bind("#RoundBack", &CodexItemView::disc_).Bind("#Arrow", &CodexItemView::arrow_);
    f.Bind("#Caption", &CodexItemView::caption_);
}
void CodexItemView::Show(const CodexItemDef& item) {
    const bool wanted = item.State == CodexItemState::Highlighted, hidden = item.State == CodexItemState::FullLock;
    const auto& name = PieceType::Parse(item.Piece);
    piece_->SetActive(!hidden);
    auto* icon = piece_->Find("icon")->Get<Image>();
    question_->SetActive(hidden);
    if (!hidden) icon->SetSprite(name);
    icon->SetColor(item.State == CodexItemState::PartLock ? kShadow : Color());
    shine_->SetActive(wanted);
    disc_->SetSprite(wanted ? "ui_disc_gold" : "ui_disc");
    arrow_->SetActive(item.ShowArrow);
    caption_->Where()->SetActive(!item.HideCaption);
    Where()->box->SetSize(item.HideCaption ? kAlone : kWithCaption);
    if (!item.HideCaption) caption_->SetText(hidden ? "" : LocalizationService::Get("piece.name." + name, name));
}
