// Shows how much of a currency the player has just received or lost: a text that rises over a cell and fades out.
#pragma once
#include "core/currency_pair.h"
#include "engine/ui/label.h"
#include "render/board_element_view.h"

class RewardLabel : public BoardElementView {
public:
    static void Describe(Fields<RewardLabel>& f);
    static void Show(BoardPosition cell, const CurrencyPair& amount);  // `cell`: on the played board.

protected:
    void ResetViewOnDestroy() override;

private:
    void Rise(const CurrencyPair& amount);
    Handle<Label> label_;
};
