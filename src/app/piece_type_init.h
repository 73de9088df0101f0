#pragma once
#include "core/start_steps.h"

class PieceTypeInitComponent : public StepAtOnce {};
