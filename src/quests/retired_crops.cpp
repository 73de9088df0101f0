#include "quests/retired_crops.h"
#include "board/piece_type.h"
#include "core/codex.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "progress/levels.h"
#include "quests/quests_data_manager.h"

bool IsCropRetired(int piece) {
    const auto chains = GameData<MatchDefinitionComponent>();
    const auto quests = GameData<QuestsDataManager>();
    const auto levels = GameData<LevelsDataManager>();
    if (!chains || !quests || !levels) return false;
    const int fruit = chains->GetLast(piece), seed = chains->GetFirst(piece);
    if (!PieceType::Is(fruit, PieceTypeFilter::Ingredient) || !CodexService::IsPieceUnlocked(seed)) return false;
    const auto* bed = GetPieceDef(chains->GetPrevious(fruit));
    const std::string end = bed && bed->ReproductionDef ? bed->ReproductionDef->EndQuest : "";
    if (end.empty() || !(quests->IsQuestCompleted(end) || quests->GetActiveQuestById(end))) return false;
    return std::ranges::none_of(levels->Current().PieceWeights,
                                [&](const ItemWeight& weight) { return weight.Piece() == seed; });
}
