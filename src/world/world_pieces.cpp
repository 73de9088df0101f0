#include "world/world_pieces.h"
#include "fields/fog_piece.h"
#include "world/bed.h"
#include "world/building.h"
#include "world/chest.h"
#include "world/enemy.h"
#include "world/fading.h"
#include "world/helper.h"
#include "world/holder.h"
#include "world/mine.h"
#include "world/money.h"
#include "world/parts.h"
#include "world/surprise.h"
#include "world/tree.h"
#include "world/wonder.h"

PieceBuilders BuildWorldPieces() {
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
