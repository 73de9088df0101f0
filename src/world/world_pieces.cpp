#include "world/world_pieces.h"
#include "world/bed.h"
#include "world/building.h"

PieceBuilders BuildWorldPieces() {
    auto builders = BuildPieceBuilders();
    AddBuildings(builders);
    AddBeds(builders);
    return builders;
}
