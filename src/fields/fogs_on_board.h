// Adds the fogs when a board is filled, and reacts when a piece is dropped on a fog.
#pragma once
#include "core/entity.h"
#include "fields/field_controller.h"
#include "merge/board_manipulator.h"

class FogsOnBoard : public Component<FogsOnBoard>, public ISetUpPart, public IBoardTouchListener {
public:
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override;
    // Explains that lamplight must be tapped, not dropped on a fog.
    void OnDropOnFog(Piece& dragged) override;
};
