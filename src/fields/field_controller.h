// Fills a new board with the current field: nothing on water and scenery, the pieces of the save or of a new game, and
// locked ground wherever the player can't get to. While it fills, pieces don't fly to the book of pieces and the camera
// stands still.
#pragma once
#include "core/entity.h"

class BoardController;

class FieldControllerComponent : public Component<FieldControllerComponent> {
public:
    void OnRegisterEntity(ECSEntity& board) override;

private:
    void LockCellsByLayout();
    void CreateNewField();
    void Finish();  // once every piece stands
    Handle<BoardController> context_;
};
