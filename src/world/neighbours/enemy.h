// An enemy is a piece that locks the cells beside it until the player pays the enemy to leave.
#pragma once
#include "core/currency_pair.h"
#include "core/game_data.h"
#include "pieces/piece_builders.h"

struct EnemyDef {
    std::string Uid;  // Name of the piece type.
    CurrencyPair Price, Reward;
    std::string Name;  // Key of the text in the enemy's bubble.
    void Describe(Members& m) { m("Uid", Uid)("Price", Price)("Reward", Reward)("Name", Name); }
};

class EnemiesDataManager : public Component<EnemiesDataManager, DataManager> {
public:
    void Reload() override;
    const EnemyDef* GetEnemyDefById(int pieceType) const;

private:
    std::vector<EnemyDef> enemies_;
};

// Locks the cells beside a piece while the piece is on the board.
class AreaLockCrossComponent : public Component<AreaLockCrossComponent>, public IPieceBoardObserver {
public:
    const std::vector<BoardPosition>& LockedCells() const { return cells_; }
    void OnAddToBoard(BoardPosition position, Piece& context) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;

private:
    std::vector<BoardPosition> cells_;
};

void AddEnemies(PieceBuilders& builders);
