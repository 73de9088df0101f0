#include "world/treasures/toys.h"
#include "board/board_actions.h"
#include "board/board_controller.h"
#include "board/board_logic.h"
#include "board/piece.h"
#include "board/piece_positions_cache.h"
#include "board/piece_type.h"
#include "core/lessons.h"
#include "engine/system/random.h"
#include "fields/field_def.h"
#include "merge/basic_actions.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "progress/characters.h"
#include "progress/codex.h"
#include "world/buildings/building.h"
#include "world/rewards_store.h"
#include "world/sky/air_ships.h"
#include "world/treasures/portraits.h"

namespace {
using Flag = PieceTypeFilter;

template <class F>
void EachStore(BoardController& board, F change) {
    const auto logic = board.BoardLogic();
    for (const auto& [type, cells] : logic->GetComponent<PiecePositionsCacheComponent>()->Cache())
        for (const auto& cell : cells)
            if (const auto* piece = logic->PieceAt(cell))
                if (const auto store = piece->template GetComponent<RewardsStoreComponent>()) change(*store);
}

// True for parts of a portrait if its islander is on this board. Doesn't ask the Book of Things: while the book's table
// is broken, all islanders count as found, and the player would lose all parts.
bool IsSparePart(const BoardLogicComponent& logic, int type) {
    if (!PieceType::Is(type, Flag::Artifact)) return false;
    const int islander = logic.GetComponent<MatchDefinitionComponent>()->GetLast(type);
    return logic.PositionsCache()->GetCountByType(islander) > 0;
}
}  // namespace

int Toys::Hidden() {
    const auto field = PlayedFieldDef();
    const auto codex = GameData<CodexDataManager>();
    if (!field || !codex) return PieceType::None;
    const auto& chains = codex->Chains();
    const auto is_complete = [&](int toy) { return codex->IsPieceUnlocked(chains.GetLast(toy)); };
    // Don't check the lesson first: in older versions, a set could begin before the first order.
    if (const int current = field->GetCurrentExtraBranch(); current != PieceType::None && !is_complete(current))
        return current;
    if (!TutorialProgressService::IsCompeted(Lesson::FirstOrder)) return PieceType::None;
    auto sets = PieceType::GetIdsByFilter(Flag::Extra | Flag::Removable, Flag::Ignore);
    std::erase_if(sets, [&](int toy) { return chains.GetFirst(toy) != toy || is_complete(toy); });
    if (sets.empty()) return PieceType::None;
    const int next = Random::Shared().OneOf(sets);
    field->OpenExtraBranch(next);
    return next;
}

void OutdatedRewardsComponent::OnRegisterEntity(ECSEntity& board) {
    board_ = dynamic_cast<BoardController*>(&board);
    if (const auto codex = GameData<CodexDataManager>())
        codex->OnNewItemUnlocked.Connect(this, &OutdatedRewardsComponent::OnFound);
    if (const auto characters = GameData<CharactersDataManager>())
        characters->OnUpdateSequence.Connect(this, &OutdatedRewardsComponent::ReplaceStoredParts);
}

// When the player finds the last toy of a set, the building sites of this set are finished at once, and toys of this
// set that are still in a rewards store are replaced.
void OutdatedRewardsComponent::OnFound(int toy) {
    const auto& chains = GameData<CodexDataManager>()->Chains();
    if (!PieceType::Is(toy, Flag::Extra) || chains.GetLast(toy) != toy) return;
    const int first = chains.GetFirst(toy);
    const auto* def = GetPieceDef(first);
    const int instead =
        def && def->SpawnResources ? PieceType::Parse(def->SpawnResources->Currency) : int{PieceType::None};
    if (instead == PieceType::None) return;
    const auto logic = board_->BoardLogic();
    for (const int type : chains.GetChain(toy)) {
        if (PieceType::Is(type - 1, Flag::Fake))
            for (const auto& cell :
                 logic->GetComponent<PiecePositionsCacheComponent>()->GetPiecePositionsByType(type - 1))
                if (const auto site = logic->GetPieceAt(cell)->GetComponent<PieceStateComponent>())
                    if (site->State() != BuildingState::Default) site->Timer()->Complete();
        EachStore(*board_, [&](RewardsStoreComponent& store) { store.Replace(type, instead); });
    }
}

void OutdatedRewardsComponent::ReplaceStoredParts() {
    EachStore(*board_, [&](RewardsStoreComponent& store) {
        const auto held = store.Rewards();
        for (const auto& [type, count] : held)
            if (IsSparePart(*board_->BoardLogic(), type)) store.Replace(type, PieceType::Soft1);
    });
}

// Parts remain if the islander woke while a chest or tree was throwing them out. Older saves have some, too.
void OutdatedRewardsComponent::OnSetUp(SetUpStage stage, BoardController& board, bool) {
    if (stage != SetUpStage::Placed) return;
    ReplaceStoredParts();
    auto& logic = *board.BoardLogic();
    const auto ships = logic.GetComponent<AirShipLogicComponent>();
    for (const int part : PieceType::GetIdsByFilter(Flag::Artifact)) {
        if (!IsSparePart(logic, part)) continue;
        const int coins = CoinsForPart(*logic.GetComponent<MatchDefinitionComponent>(), part);
        const auto cells = logic.PositionsCache()->GetPiecePositionsByType(part);
        logic.RemovePiecesAt(cells);
        board.ActionExecutor()->PerformAction(New<FillBoardAction>(coins, cells));
        if (ships->CheckPayload(part)) ships->ReplacePayload(part, coins);
    }
}
