// The first time that the player gets a piece type, a picture of the piece flies from its cell to the Book of Things.
// The flight starts when the piece itself is visible on the board.
#pragma once
#include "core/entity.h"
#include "engine/scene/tween.h"

class Piece;

// A component of the board logic. Add it before you call CodexDataManager::Watch(): that function marks new pieces as
// known, but this component must see them while they are still unknown.
class FindsComponent : public Component<FindsComponent> {
public:
    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void FlyOnceSeen(const Handle<Piece>& found, const Hook& fly);
};
