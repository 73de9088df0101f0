// Toys are hidden in the harvest of beds, one set after the other, until the player has found the last toy of each set.
//
// OutdatedRewardsComponent replaces pieces in rewards stores that the player no longer needs: toys of a complete set,
// and parts of the portrait of an islander who is awake. When an island is loaded, it also replaces such parts on the
// board and in air ships.
#pragma once
#include "fields/field_controller.h"

struct Toys {
    // The first toy of the set that is hidden now. Starts the next set if necessary. -1 before the lesson about the
    // first order is over, and when all sets are complete.
    static int Hidden();
};

// Component of the board.
class OutdatedRewardsComponent : public Component<OutdatedRewardsComponent>, public ISetUpPart {
public:
    void OnRegisterEntity(ECSEntity& board) override;
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override;

private:
    void OnFound(int toy);
    void ReplaceStoredParts();
    Handle<BoardController> board_;
};
