// Whatever the player finds for the first time flies from its cell to the Book of Things.
#pragma once
#include "core/entity.h"

class FindsComponent : public Component<FindsComponent> {  // of a board's logic; before the book watches the same board
public:
    void OnRegisterEntity(ECSEntity& boardLogic) override;
};
