#include "pieces/piece_rewards.h"
#include "board/piece_type.h"
#include "profile/air_ships.h"

void PieceRewards::Keep(const std::vector<CurrencyPair>& pieces) {
    const auto ships = Saved<AirShipSaveComponent>();
    for (const auto& [name, amount] : pieces) {
        const int type = PieceType::Parse(name);
        if (type == PieceType::None) LogBook::Error("No piece is called " + name);
        else ships->Keep(type, amount);
    }
}
