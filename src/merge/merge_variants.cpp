#include "merge/merge_variants.h"
#include "board/board_events.h"
#include "board/piece_ids.h"
#include "core/codex.h"
#include "core/currency.h"
#include "merge/modification_pieces_action.h"
#include "pieces/match_definition.h"
#include "profile/field_names.h"

int LoneMatchActionBuilder::Next(const MatchDefinitionComponent& chains, int pieceType) const {
    return chains.GetNext(pieceType, false);
}
MatchCheck LoneMatchActionBuilder::Check(const MatchDefinitionComponent& chains, const Cells&, int pieceType,
                                         BoardPosition) {
    const int next = Next(chains, pieceType);
    return {next, next == -1 ? 0 : 1, next != -1};
}
std::shared_ptr<IBoardAction> LoneMatchActionBuilder::Build(const MatchDefinitionComponent& chains,
                                                            const Cells& matchField, int pieceType,
                                                            BoardPosition position) {
    const int next = Next(chains, pieceType);
    if (next == -1) return nullptr;
    return CreateAction(chains, {Make(chains, matchField, pieceType, next)}, matchField, position, pieceType, false);
}

std::vector<int> ExtraMatchActionBuilder::GetKeys() const {
    using namespace PieceType;
    return {EXT_A9Fake, EXT_B9Fake, EXT_C9Fake, EXT_D9Fake, EXT_E9Fake};
}
int ExtraMatchActionBuilder::Make(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                                  int next) {
    const int made = CodexService::IsPieceUnlocked(next) ? next + 1 : next;
    Report(chains, {pieceType, static_cast<int>(matchField.size()), made, 1, matchField, matchField.front()});
    return made;
}

std::vector<int> HolderMatchActionBuilder::GetKeys() const {
    std::vector<int> keys;  // The parcels HL2 and HL4 of every chain.
    for (int chain = PieceType::HL1_A; chain <= PieceType::HL1_M; chain += 100)
        keys.insert(keys.end(), {chain + 1, chain + 3});
    return keys;
}

std::vector<int> IslandMatchActionBuilder::GetKeys() const {
    std::vector<int> keys;  // From level 3 on, the chain has a building site before each building.
    for (int level = 3; level <= 8; ++level) keys.push_back(event_.Chain + 2 * (level - 2));
    return keys;
}
std::vector<CurrencyPair> IslandMatchActionBuilder::GetCreateRewards(int piece) const {
    auto rewards = SimpleMatchActionBuilder::GetCreateRewards(piece);
    if (!EventGamesService::IsInProgress(event_.Type))
        std::erase_if(rewards, [](auto& reward) { return reward.Currency == Currency::EventToken; });
    return rewards;
}

void RegisterMatchActionBuilders(MatchActionBuilderComponent& registry) {
    registry.RegisterDefaultBuilder(New<SimpleMatchActionBuilder>());
    for (const auto field : GameFieldNames::All)
        if (const auto* event = EventSettings::OfField(field))
            registry.RegisterBuilder(New<IslandMatchActionBuilder>(*event));
    registry.RegisterBuilder(New<HolderMatchActionBuilder>());
    registry.RegisterBuilder(New<ExtraMatchActionBuilder>());
}
