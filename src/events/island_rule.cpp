// An island while its event is in progress: fireflies bring tokens, and surprises hold something.
#include "board/piece_type.h"
#include "events/firefly_rule.h"
#include "pieces/match_definition.h"
#include "pieces/pieces_data_manager.h"

namespace {
class IslandRule : public FireflyRule {
    void Begin() override {
        FireflyRule::Begin();
        FillSurprises(true);
    }
    void End() override {
        FillSurprises(false);
        FireflyRule::End();
    }

    // Four chains of them, each of which lets out what its pattern says.
    void FillSurprises(bool full) const {
        const auto pieces = GameData<PiecesDataManager>();
        const auto chains = GameData<MatchDefinitionComponent>();
        const bool phoenix = Game().EventType == EventGameType::PhoenixIsland;
        constexpr std::pair<int, int> kUsual[]{{PieceType::E_SP_A1, PieceType::Dynamic_A1},
                                               {PieceType::E_SP_B1, PieceType::Dynamic_B1},
                                               {PieceType::E_SP_C1, PieceType::Dynamic_C1},
                                               {PieceType::E_SP_D1, PieceType::Dynamic_D1}};
        constexpr std::pair<int, int> kPhoenix[]{{PieceType::E_SP_E1, PieceType::Dynamic_A1},
                                                 {PieceType::E_SP_F1, PieceType::Dynamic_B1},
                                                 {PieceType::E_SP_G1, PieceType::Dynamic_C1},
                                                 {PieceType::E_SP_H1, PieceType::Dynamic_D1}};
        for (const auto& [first, pattern] : phoenix ? kPhoenix : kUsual) {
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
