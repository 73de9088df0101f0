// The view of an islander on the board. Plays idle animations, and a happy one when the islander hands out a dish.
#pragma once
#include "render/piece_board_element_view.h"

class CustomerPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<CustomerPieceView>&) {}
    void StartRewardAnimation();
};
