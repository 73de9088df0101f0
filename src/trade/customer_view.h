// The view of an islander on the board, with idle animations and a happy one for handing out a dish.
#pragma once
#include "render/piece_board_element_view.h"

class CustomerPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<CustomerPieceView>&) {}
    void StartRewardAnimation();
};
