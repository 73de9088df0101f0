// In newer versions of the map, some pieces have moved to other fogs. Players who already have such a piece don't get
// it a second time.
#pragma once
#include "fields/island_def.h"

class FieldDefComponent;

// Removes or replaces pieces under the fogs that the player already has. Call once after each loading of the fogs. The
// save isn't changed.
void FitFogsToSave(std::vector<FogDef>& fogs, const FieldDefComponent& save);
