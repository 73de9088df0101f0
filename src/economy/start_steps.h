// Start-up step of the shop. A stand-in until it is built.
#pragma once
#include "core/start_steps.h"

class ShopServiceInitComponent : public StepAtOnce {};
