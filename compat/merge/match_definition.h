#pragma once
#include "pieces/match_definition.h"
