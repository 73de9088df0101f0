// Whatever the player finds for the first time flies from its cell to the Book of Things, after she has seen it there.
#pragma once
#include "core/entity.h"
#include "engine/scene/tween.h"

class Piece;

class FindsComponent : public Component<FindsComponent> {  // of a board's logic; before the book watches the same board
public:
    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void FlyOnceSeen(const Handle<Piece>& found, const Hook& fly);
};
