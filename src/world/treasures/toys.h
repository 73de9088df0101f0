// Toys are hidden in the harvest of beds, one set after the other, until the player has found the last toy of each set.
//
// OutdatedRewardsComponent replaces pieces in rewards stores that the player no longer needs: toys of a complete set,
// and parts of the portrait of an islander who is awake.
#pragma once
#include "core/entity.h"

class BoardController;

struct Toys {
    // The first toy of the set that is hidden now. Starts the next set if necessary. -1 before the lesson about the
    // first order is over, and when all sets are complete.
    static int Hidden();
};

class OutdatedRewardsComponent : public Component<OutdatedRewardsComponent> {  // A component of the board.
public:
    void OnRegisterEntity(ECSEntity& board) override;

private:
    void OnFound(int toy);
    void OnWoken();
    Handle<BoardController> board_;
};
