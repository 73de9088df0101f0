// Fills a new board with pieces: those in the island's save or, on the first visit, those of a new game. Water and
// scenery are locked, and free cells that the player can't reach get locked ground. Until the island is set up, quests
// and the Book of Things aren't notified of new pieces, and the player can't move the camera.
#pragma once
#include "core/board_position.h"
#include "core/entity.h"

class BoardController;
class FieldDefComponent;

// Stages of the set-up, in this order. At each stage, all ISetUpPart components are called.
enum class SetUpStage {
    Placed,   // All pieces except fogs are on the board. FogsOnBoard adds the fogs now.
    Reached,  // It is known which cells the player can reach.
    Covered,  // Free cells out of reach have locked ground.
    Free,     // The player can move the camera. Quests are notified of new pieces.
    Ready     // All fogs have checked their conditions.
};
// For components of the board that take part in the set-up. Add them before the first board step.
class ISetUpPart {
public:
    virtual ~ISetUpPart() = default;
    // `is_first`: the island was never played before.
    virtual void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) = 0;
};

class FieldControllerComponent : public Component<FieldControllerComponent> {
public:
    void OnRegisterEntity(ECSEntity& board) override;

private:
    void LockCell(BoardPosition cell);
    void LockCellsByLayout();
    void LoadFieldFromSave(FieldDefComponent& fieldDef);
    void CreateNewField();
    void SetUp(BoardController& board);  // Called in the first board step, after all pieces were added.
    void CoverClosedGround(BoardController& board);
    Handle<BoardController> context_;
    bool is_first_ = false;
};
