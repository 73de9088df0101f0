// Takes locked ground away as soon as a path leads there.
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
