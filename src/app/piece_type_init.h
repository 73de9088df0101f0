// Start-up step: reads the table of piece types, which saves and all other tables rely on.
#pragma once
#include "board/piece_type.h"
#include "core/start_steps.h"
#include "views/animations/animation_overrides.h"

// Without the table of types no piece can be put on the board, and the next save would lose them all: the start ends.
class PieceTypeInitComponent : public StepAtOnce {
public:
    void Execute() override {
        if (!PieceType::Init()) return;
        AnimationOverrideDataService::SetManager(New<AnimationOverrideDataManager>());
        Complete();
    }
};
