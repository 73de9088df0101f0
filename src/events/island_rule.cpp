// Rule for the islands of events. Fireflies bring tokens and surprises: pieces that release other pieces when they are
// merged. Surprises are empty unless the event is in progress.
#include "board/board_logic.h"
#include "board/piece_type.h"
#include "events/firefly_rule.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"
#include "world/sky/fireflies.h"

namespace {
// For each chain of surprises: its first piece, and the first piece of a placeholder chain (Dynamic_...). A surprise
// releases the SpawnPieces of the placeholder with the same level.
using Surprises = std::array<std::pair<int, int>, 4>;
constexpr Surprises kUsual{{{PieceType::E_SP_A1, PieceType::Dynamic_A1},
                            {PieceType::E_SP_B1, PieceType::Dynamic_B1},
                            {PieceType::E_SP_C1, PieceType::Dynamic_C1},
                            {PieceType::E_SP_D1, PieceType::Dynamic_D1}}};
constexpr Surprises kPhoenix{{{PieceType::E_SP_E1, PieceType::Dynamic_A1},
                              {PieceType::E_SP_F1, PieceType::Dynamic_B1},
                              {PieceType::E_SP_G1, PieceType::Dynamic_C1},
                              {PieceType::E_SP_H1, PieceType::Dynamic_D1}}};

class IslandRule : public FireflyRule {
    void Begin() override {
        FireflyRule::Begin();
        FillSurprises(true);
        if (const auto fireflies = Board().BoardLogic()->GetComponent<FireflyModifier>())
            for (const auto& [first, pattern] : OwnSurprises()) fireflies->Pieces.push_back(first);
    }
    void End() override {
        if (const auto fireflies = Board().BoardLogic()->GetComponent<FireflyModifier>()) fireflies->Pieces.clear();
        FillSurprises(false);
        FireflyRule::End();
    }

    const Surprises& OwnSurprises() const {
        return Game().EventType == EventGameType::PhoenixIsland ? kPhoenix : kUsual;
    }
    void FillSurprises(bool full) const {
        const auto pieces = GameData<PiecesDataManager>();
        const auto chains = GameData<MatchDefinitionComponent>();
        for (const auto& [first, pattern] : OwnSurprises()) {
            const auto surprises = chains->GetChain(first), levels = chains->GetChain(pattern);
            for (std::size_t i = 0; i < std::min(surprises.size(), levels.size()); ++i)
                if (const auto* def = pieces->GetSpawnDef(levels[i]))
                    pieces->SetSpawnPieces(surprises[i], full ? def->SpawnPieces : std::vector<CurrencyPair>());
        }
    }
};
const InEvents<IslandRule> islands{EventGameType::UnicornIsland, EventGameType::FluffyIsland,
                                   EventGameType::PhoenixIsland};
}  // namespace
