// An area of an island that the player can open for a price: a fog, or an island for sale.
#pragma once
#include "core/board_position.h"
#include "core/currency_pair.h"

struct IslandDef {
    std::string Uid;
    int Level = 0;          // The level that the player needs.
    bool IsActive = false;  // False: can't be opened in this version of the game.
    bool IsBridgeOn = false;
    std::string PurchaseKey;  // Product id in the store, for islands that cost real money.
    std::vector<BoardPosition> Positions;
    // The pieces in this area: the cells of each type, by the name of the type.
    OrderedMap<std::string, std::vector<BoardPosition>> Pieces;
    CurrencyPair Price;

    // The cell that identifies the area. In active areas, it is one of `Positions`.
    BoardPosition GetCenter() const { return center_; }
    void Describe(Members& m);

private:
    BoardPosition center_{-1, -1, 0};
};

struct FogDef : IslandDef {
    // Name of a piece type that the player must have had before. Empty: none.
    std::string Piece;
    CurrencyPair Reward;

    // The type id of `Piece`. PieceType::None if empty.
    int PieceId() const;
    void Describe(Members& m);
};
