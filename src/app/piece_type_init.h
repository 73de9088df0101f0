// Start-up step: reads the table of piece types, to which saves and all other tables refer.
#pragma once
#include "board/piece_type.h"
#include "core/start_steps.h"
#include "views/animations/animation_overrides.h"

// Doesn't complete if the table can't be read, so the game doesn't start. Without the piece types, the board would be
// empty, and the next save would lose all pieces.
class PieceTypeInitComponent : public StepAtOnce {
public:
    void Execute() override {
        if (!PieceType::Init()) return;
        AnimationOverrideDataService::SetManager(New<AnimationOverrideDataManager>());
        Complete();
    }
};
