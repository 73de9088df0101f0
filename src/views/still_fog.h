// Fog over ground that can't be used yet: banks of puffs that drift a little, crisp at the rim and wide inside.
#pragma once
#include "board/cell_set.h"

class BoardRenderer;

void ShowStillFog(BoardRenderer& renderer, const CellSet& covered);
