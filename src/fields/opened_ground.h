// Removes locked ground as soon as the player can reach it.
#pragma once
#include "core/entity.h"

class BoardController;

class OpenedGroundComponent : public Component<OpenedGroundComponent> {
public:
    void OnRegisterEntity(ECSEntity& board) override;

private:
    void TakeAway();
    Handle<BoardController> board_;
};
