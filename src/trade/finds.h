// The first time that the player gets a piece type, a picture of the piece flies from its cell to the Book of Things.
// The flight starts when the piece itself is visible on the board.
#pragma once
#include "core/entity.h"
#include "engine/scene/tween.h"

class Piece;

// Part of a board's logic. Add it before the call of CodexDataManager::Watch(), which marks new pieces as known: this
// component must see them first.
class FindsComponent : public Component<FindsComponent> {
public:
    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    void FlyOnceSeen(const Handle<Piece>& found, const Hook& fly);
};
