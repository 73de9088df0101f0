// Removes a retired crop, which the player has given up, from the board. Queue this action when a crop has retired:
// - Trees and fallow beds no longer drop seeds of the crop.
// - Beds of the crop fade, see fading.h.
// - Pieces of the crop in trees and chests are replaced by coins or lamplight.
#pragma once
#include "board/board_actions.h"

class ReplacePRAction : public IBoardAction {
public:
    bool PerformAction(BoardController& board) override;

private:
    // False if the action has queued itself again, because some beds were busy.
    bool is_first_run_ = true;
};
