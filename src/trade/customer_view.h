// An islander on the board: breathes, does something of his own now and then, and is glad when he hands something out.
#pragma once
#include "render/piece_board_element_view.h"

class CustomerPieceView : public PieceBoardElementView {
public:
    static void Describe(Fields<CustomerPieceView>&) {}
    void StartRewardAnimation();
};
