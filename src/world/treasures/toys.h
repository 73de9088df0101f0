// Toys lie hidden among the harvest, one set after the other, until the player has found the last one of each. What is
// left of a set is good for something else then, and so are the portraits of those who have woken: wherever they still
// wait to be handed out, they change.
#pragma once
#include "core/entity.h"

class BoardController;

struct Toys {
    static int Hidden();  // the first toy of the set that beds hold now; -1 in the first lessons, and after all sets
};

class OutdatedRewardsComponent : public Component<OutdatedRewardsComponent> {  // of a board
public:
    void OnRegisterEntity(ECSEntity& board) override;

private:
    void OnFound(int toy);
    void OnWoken();
    Handle<BoardController> board_;
};
