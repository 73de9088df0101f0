#include "world/world_pieces.h"
#include "fields/fog_piece.h"
#include "world/buildings/building.h"
#include "world/buildings/helper.h"
#include "world/buildings/parts.h"
#include "world/garden/bed.h"
#include "world/garden/fading.h"
#include "world/garden/tree.h"
#include "world/mines/mine.h"
#include "world/neighbours/enemy.h"
#include "world/treasures/chest.h"
#include "world/treasures/holder.h"
#include "world/treasures/money.h"
#include "world/treasures/surprise.h"
#include "world/wonders/wonder.h"

PieceBuilders BuildWorldPieceBuilders() {
    auto builders = BuildPieceBuilders();
    AddFogs(builders);
    AddBuildings(builders);
    AddBeds(builders);
    AddFading(builders);
    AddWonders(builders);
    AddTrees(builders);
    AddHolders(builders);
    AddChests(builders);
    AddMines(builders);
    AddMoney(builders);
    AddHelpers(builders);
    AddEnemies(builders);
    AddSurprises(builders);
    AddOrb(builders);
    return builders;
}
