// Cells under silver mist. The player's MistMana opens them by itself, the cheapest first.
#pragma once
#include "core/board_position.h"
#include "core/currency_pair.h"
#include "core/game_data.h"

class MistObserver;

struct MistDef {
    std::string Uid;
    BoardPosition Position;
    CurrencyPair Price;
    std::string Piece;  // that is found there; empty: none
    int PieceId() const;
    static std::vector<MistDef> AllOf(std::string_view field);  // by price
    void Describe(Members& m) { m("Uid", Uid)("Position", Position)("Price", Price)("Piece", Piece); }
};

class MistsDataManager : public Component<MistsDataManager, DataManager> {
public:
    void OnRegisterEntity(ECSEntity& entity) override;
    void Reload() override;
    const std::vector<MistDef>& Mists() const { return mists_; }  // by price
    const MistDef* GetDef(BoardPosition cell) const;

    // Those that lie on the board.
    void Register(const MistDef& mist, Handle<MistObserver> observer) { observers_.emplace(&mist, observer); }
    void Unregister(const MistDef& mist);
    bool IsOnBoard(const MistDef& mist) const { return observers_.contains(&mist); }
    Handle<MistObserver> GetCurrent() const;               // where silver light goes next
    CurrencyPair OfUse(const CurrencyPair& reward) const;  // silver light as so many coins, once no mist is left
    void UpdateAll();                                      // pours in all that there is, and exchanges the rest

private:
    std::vector<MistDef> mists_;
    OrderedMap<const MistDef*, Handle<MistObserver>> observers_;
};
