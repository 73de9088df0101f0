#pragma once
#include "core/codex.h"
