// Newer maps give some pieces from other fogs than older ones did. What the player has found already isn't found again.
#pragma once
#include "fields/island_def.h"

class FieldDefComponent;

// Once after every reading of the fogs: the save stays as it is, and so does what follows from it.
void FitFogsToSave(std::vector<FogDef>& fogs, const FieldDefComponent& save);
