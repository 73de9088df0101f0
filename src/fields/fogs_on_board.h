// Lays the fogs over an island when its board is filled, and answers what is dropped on them.
#pragma once
#include "core/entity.h"
#include "fields/field_controller.h"
#include "merge/board_manipulator.h"

class FogsOnBoard : public Component<FogsOnBoard>, public ISetUpPart, public IBoardTouchGuide {
public:
    void OnSetUp(SetUpStage stage, BoardController& board, bool is_first) override;
    void OnDropOnFog(Piece& dragged) override;  // lamplight must be tapped first
};
