// A crop retires, and the whole island follows at once: trees drop no more of it, its beds lie fallow, and where trees
// and chests still hold a part of it there is what that was worth.
#pragma once
#include "board/board_actions.h"

class ReplacePRAction : public IBoardAction {
public:
    bool PerformAction(BoardController& board) override;

private:
    bool is_first_ = true;  // it comes back for beds that are busy
};
