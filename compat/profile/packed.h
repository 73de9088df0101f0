#pragma once
#include "core/packed.h"
