#include "trade/reward_pieces.h"
#include <algorithm>
#include "board/board_actions.h"
#include "board/board_logic.h"
#include "board/empty_cells_finder.h"
#include "board/first_board.h"
#include "board/piece_type.h"
#include "core/currency.h"
#include "merge/basic_actions.h"
#include "render/queued_camera.h"
#include "views/animations/animation_overrides.h"
#include "views/effects.h"

namespace {
constexpr float kApart = 0.08F;  // In seconds, between two pieces.

std::vector<int> TypesOf(const std::vector<CurrencyPair>& pieces) {
    std::vector<int> types;
    for (const auto& [name, amount] : pieces)
        types.insert(types.end(), static_cast<std::size_t>(std::max(0, amount)), PieceType::Parse(name));
    return types;
}
bool IsLarge(int type) { return PieceType::Is(type, PieceTypeFilter::Multicellular); }
}  // namespace

bool RewardPieces::Give(const std::vector<CurrencyPair>& rewards, const CurrencyPair& price,
                        std::optional<BoardPosition> near) {
    if (!CurrencyHelper::Spend(price)) return false;
    std::vector<CurrencyPair> pieces, others;
    // Fruit is also a currency, but is given as pieces here: the player collects them on the board.
    for (const auto& reward : rewards)
        (PieceType::Parse(reward.Currency) == PieceType::None ? others : pieces).push_back(reward);
    const auto types = TypesOf(pieces);

    const auto board = FirstBoard();
    const auto finder = board ? board->BoardLogic()->EmptyCellsFinder() : nullptr;
    if (finder && !near) near = finder->FindFreePointNearScreenCenter();
    const auto cells = near && !types.empty() ? finder->CheckInFrontOrFindRandomNear(*near, types.size())
                                              : std::vector<BoardPosition>();
    if (cells.size() < types.size() || std::ranges::any_of(types, IsLarge)) {
        PieceRewardsService::Current()->Keep(pieces);
        const auto earned = CurrencyHelper::Grant(others);
        if (near) earned->Rise(*near);
        return true;
    }
    for (std::size_t i = 0; i < types.size(); ++i) {
        const auto spawn = New<SpawnPieceAtAction>(types[i], cells[i]);
        spawn->SpawnResource = AnimationOverrideDataService::Find(types[i], &AnimationDef::OnMultiSpawn);
        spawn->Delay = kApart * static_cast<float>(i);
        spawn->OnSuccessEvent = [](BoardPosition top) { Effects::PointOut({top}); };
        spawn->OnFailedAction = [type = types[i]] {
            PieceRewardsService::Current()->Keep({{PieceType::Parse(type), 1}});
        };
        board->ActionExecutor()->PerformAction(spawn);
    }
    QueuedCamera::ShowRewards(cells);
    if (near) CurrencyHelper::Grant(others)->Rise(*near);
    else CurrencyHelper::Grant(others);
    return true;
}
