#include "views/reward_label.h"
#include "board/board_definition.h"
#include "board/first_board.h"
#include "economy/currency_text.h"
#include "engine/scene/moves.h"
#include "render/board_renderer.h"

static const InTemplates<RewardLabel, BoardElementView> registered("RewardLabel");

void RewardLabel::Describe(Fields<RewardLabel>& f) { f.Bind("canvas/amountLabel", &RewardLabel::label_); }

void RewardLabel::Show(BoardPosition cell, const CurrencyPair& amount) {
    const auto board = FirstBoard();
    if (!board) return;
    const auto label = board->GetComponent<BoardRenderer>()->CreateBoardElementAt<RewardLabel>(
        "AddResourceView", cell.SetZ(BoardLayer::MAX));
    if (label) label->Rise(amount);
}
void RewardLabel::Rise(const CurrencyPair& amount) {
    const bool lost = amount.Amount < 0;
    label_->SetText((lost ? "<color=#EE4444>" : "<color=#FFFFFF>+") + CurrencyText::Of(amount) + "</color>");
    label_->SetAlpha(0);
    const auto start = Owner()->Position() + Vec3{0, 1, 0};
    Owner()->SetPosition(start);
    const auto up = [&](float by, double seconds) { return MoveYTo(Owner(), start.y + by, seconds); };
    Tween(this)
        .Append(FadeTo(&*label_, 1, 0.1))
        .Insert(0, up(0.5F, 0.5).Ease(Ease::OutQuart))
        .Insert(0.5, up(0.7F, 0.3).Ease(Ease::Linear))
        .Insert(0.8, up(1, 0.2).Ease(Ease::InQuart))
        .Insert(0.9, FadeTo(&*label_, 0, 0.1));
    DestroyOnBoard(1);
}
void RewardLabel::ResetViewOnDestroy() {
    Tween::Kill(this);
    BoardElementView::ResetViewOnDestroy();
}
