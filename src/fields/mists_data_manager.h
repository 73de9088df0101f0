// The cells under silver mist. The player's silver light (MistMana) is spent on them automatically, the cheapest first.
#pragma once
#include "core/board_position.h"
#include "core/currency_pair.h"
#include "core/game_data.h"

class MistObserver;

struct MistDef {
    std::string Uid;
    BoardPosition Position;
    CurrencyPair Price;
    std::string Piece;  // Name of the piece type under the mist. Empty: none.
    int PieceId() const;
    static std::vector<MistDef> AllOf(std::string_view field);  // Sorted by price.
    void Describe(Members& m) { m("Uid", Uid)("Position", Position)("Price", Price)("Piece", Piece); }
};

class MistsDataManager : public Component<MistsDataManager, DataManager> {
public:
    void OnRegisterEntity(ECSEntity& entity) override;
    void Reload() override;
    const std::vector<MistDef>& Mists() const { return mists_; }  // Sorted by price.
    const MistDef* GetDef(BoardPosition cell) const;

    // MistObserver calls Register() and Unregister() when its mist is added to the board or removed.
    void Register(const MistDef& mist, Handle<MistObserver> observer) { observers_.emplace(&mist, observer); }
    void Unregister(const MistDef& mist);
    bool IsOnBoard(const MistDef& mist) const { return observers_.contains(&mist); }
    Handle<MistObserver> GetCurrent() const;  // The mist that gets silver light next. Null if none is left.
    // If no mist is left, converts silver light into the same number of coins. Returns other rewards unchanged.
    CurrencyPair ConvertIfUseless(const CurrencyPair& reward) const;
    // Spends all silver light on mists. If no mist is left, exchanges the rest for coins.
    void UpdateAll();

private:
    std::vector<MistDef> mists_;
    OrderedMap<const MistDef*, Handle<MistObserver>> observers_;
};
