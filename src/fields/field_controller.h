// Fills a new board with the island that is played: nothing on water and scenery, then the pieces that the profile
// keeps or, the first time, those of a new game, and locked ground wherever the player can't get to. Until that is done
// pieces come unannounced and the camera stands still.
#pragma once
#include "core/board_position.h"
#include "core/entity.h"

class BoardController;
class FieldDefComponent;

// How far an island is when a part of another feature joins in. Each stage relies on those before it.
enum class SetUpStage {
    Placed,   // every piece stands
    Reached,  // it is known where the player can get to
    Covered,  // the ground elsewhere is locked
    Free,     // the camera follows the player
    Ready     // the fogs know what they wait for
};
// Goes on the board before the island does.
class ISetUpPart {
public:
    virtual ~ISetUpPart() = default;
    virtual void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) = 0;  // is_first: never played before
};

class FieldControllerComponent : public Component<FieldControllerComponent> {
public:
    void OnRegisterEntity(ECSEntity& board) override;

private:
    void LockCell(BoardPosition cell);
    void LockCellsByLayout();
    void LoadFieldFromSave(FieldDefComponent& fieldDef);
    void CreateNewField();
    void SetUp(BoardController& board);  // in the first board step, when every piece stands
    void CoverClosedGround(BoardController& board);
    Handle<BoardController> context_;
    bool is_first_ = false;
};
