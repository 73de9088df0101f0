// Areas of an island that open for a price: fogs, and islands for sale.
#pragma once
#include "core/board_position.h"
#include "core/currency_pair.h"

struct IslandDef {
    std::string Uid;
    int Level = 0;          // that the player needs
    bool IsActive = false;  // false: it can't be opened
    bool IsBridgeOn = false;
    std::string PurchaseKey;  // in the store
    std::vector<BoardPosition> Positions;
    OrderedMap<std::string, std::vector<BoardPosition>> Pieces;  // that are found there, by the name of their type
    CurrencyPair Price;

    // The cell that stands for the whole: one of its own wherever it can be opened.
    BoardPosition GetCenter() const { return center_; }
    void Describe(Members& m);

private:
    BoardPosition center_{-1, -1, 0};
};

struct FogDef : IslandDef {
    std::string Piece;  // a type that must have been built before; empty: none
    CurrencyPair Reward;

    int PieceId() const;  // of that type; -1 for none
    void Describe(Members& m);
};
