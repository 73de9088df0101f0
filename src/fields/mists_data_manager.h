// Cells under silver mist. The player's MistMana opens them by itself, the cheapest first.
#pragma once
#include "core/board_position.h"
#include "core/currency_pair.h"
#include "core/game_data.h"

struct MistDef {
    std::string Uid;
    BoardPosition Position;
    CurrencyPair Price;
    std::string Piece;  // that is found there; empty: none
    void Describe(Members& m) { m("Uid", Uid)("Position", Position)("Price", Price)("Piece", Piece); }
};

class MistsDataManager : public Component<MistsDataManager, DataManager> {
public:
    void Reload() override;
    const std::vector<MistDef>& Mists() const { return mists_; }  // by price

private:
    std::vector<MistDef> mists_;
};
