// Fills a new board with the island that is played: nothing on water and scenery, then the pieces that the profile
// keeps or, the first time, those of a new game, and locked ground wherever the player can't get to. Until that is done
// pieces come unannounced and the camera stands still.
#pragma once
#include "core/board_position.h"
#include "core/entity.h"

class BoardController;
class FieldDefComponent;

class FieldControllerComponent : public Component<FieldControllerComponent> {
public:
    void OnRegisterEntity(ECSEntity& board) override;

private:
    void LockCell(BoardPosition cell);
    void LockCellsByLayout();
    void LoadFieldFromSave(FieldDefComponent& fieldDef);
    void CreateNewField(FieldDefComponent& fieldDef);
    void SetUp(BoardController& board);  // in the first board step, when every piece stands
    void CoverClosedGround(BoardController& board);
    Handle<BoardController> context_;
};
