#include "world/garden/retirement.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "render/board_renderer.h"
#include "world/garden/bed.h"
#include "world/garden/fading.h"
#include "world/garden/obstacles.h"

namespace {
using Flag = PieceTypeFilter;
// For each piece type of a retired crop, which the player has given up: the type that replaces it.
using Worth = OrderedMap<int, int>;

Worth WorthOfRetired() {
    const auto chains = GameData<MatchDefinitionComponent>();
    Worth worth;
    for (const int fruit : PieceType::GetIdsByFilter(Flag::Ingredient)) {
        if (!ObstaclesDataManager::CheckProductionDead(fruit)) continue;
        for (const int piece : chains->GetChain(fruit))
            if (const auto* def = GetPieceDef(piece); def && def->SpawnResources)
                worth[piece] = PieceType::Parse(def->SpawnResources->Currency);
    }
    return worth;
}
void Exchange(const Worth& worth, RewardsStoreComponent& store) {
    for (const auto& [piece, instead] : worth) store.Replace(piece, instead);
}

// Replaces a bed by a new piece of the same type, which fades because its crop has retired. If the old bed had ripe
// fruit, the new piece also gives what the fruit is worth.
void Rebuild(BoardController& board, BoardPosition at, const Worth& worth) {
    auto& logic = *board.BoardLogic();
    auto& renderer = *board.GetComponent<BoardRenderer>();
    const auto old = logic.GetPieceAt(at);
    const auto ripe = old->GetComponent<RewardsStoreComponent>();
    ripe->RemoveByType(old->GetComponent<ReproductionLifeComponent>()->GetDef().ObstacleType());
    Exchange(worth, *ripe);
    const auto bed = board.CreatePieceFromType(old->PieceType());
    auto rewards = bed->GetComponent<FadingComponent>()->GetRewards();
    for (const auto& [type, count] : ripe->Rewards()) rewards[type] += count;
    bed->GetComponent<RewardsStoreComponent>()->InitRewards(rewards);

    logic.RemovePieceAt(at);
    renderer.RemoveElementAt(at, true);
    if (logic.AddPieceToBoard(at.X, at.Y, bed)) renderer.CreatePieceAt(*bed, at);
}
}  // namespace

bool ReplacePRAction::PerformAction(BoardController& board) {
    const auto& logic = *board.BoardLogic();
    const auto obstacles = GameData<ObstaclesDataManager>();
    if (std::exchange(is_first_run_, false) && obstacles) obstacles->UpdateSequence();
    const auto worth = WorthOfRetired();
    bool busy = false;
    for (const int type : PieceType::GetIdsByFilter(Flag::Garden, Flag::Obstacle)) {
        if (!worth.contains(type)) continue;
        for (const auto& at : logic.PositionsCache()->GetPiecePositionsByType(type)) {
            if (!logic.PieceAt(at)->GetComponent<LifeComponent>()) continue;  // Skip beds that have faded already.
            // If the cell is locked, for example while a harvest flies out, try again later.
            if (logic.IsLockedCell(at)) busy = true;
            else Rebuild(board, at, worth);
        }
    }
    for (const auto holders : {Flag::Obstacle, Flag::Chest})
        for (const int type : PieceType::GetIdsByFilter(holders))
            for (const auto& at : logic.PositionsCache()->GetPiecePositionsByType(type))
                if (const auto store = logic.PieceAt(at)->GetComponent<RewardsStoreComponent>())
                    Exchange(worth, *store);
    if (busy) board.ActionExecutor()->AddAction(Share(this));
    return true;
}
