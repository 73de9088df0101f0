// An amount that rises over a cell and fades: what the player has just got there, or lost.
#pragma once
#include "core/currency_pair.h"
#include "engine/ui/label.h"
#include "render/board_element_view.h"

class RewardLabel : public BoardElementView {
public:
    static void Describe(Fields<RewardLabel>& f);
    static void Show(BoardPosition cell, const CurrencyPair& amount);  // on the first board

protected:
    void ResetViewOnDestroy() override;

private:
    void Rise(const CurrencyPair& amount);
    Handle<Label> label_;
};
