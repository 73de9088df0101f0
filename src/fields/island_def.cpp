#include "fields/island_def.h"
#include "board/piece_type.h"

void IslandDef::Describe(Members& m) {
    m("Uid", Uid)("Level", Level)("IsActive", IsActive)("IsBridgeOn", IsBridgeOn)("PurchaseKey", PurchaseKey);
    m("Positions", Positions)("Pieces", Pieces)("Price", Price)("Center", center_);
    if (!IsActive && center_ == BoardPosition{-1, -1, 0}) center_ = BoardPosition::GetCenter(Positions);
}
void FogDef::Describe(Members& m) {
    IslandDef::Describe(m);
    m("Piece", Piece)("Reward", Reward);
}
int FogDef::PieceId() const { return Piece.empty() ? PieceType::None : PieceType::Parse(Piece); }
