// An enemy stands in the way: nobody can use the cells beside it until it has been bribed to leave.
#pragma once
#include "core/currency_pair.h"
#include "core/game_data.h"
#include "pieces/piece_builders.h"

struct EnemyDef {
    std::string Uid;  // its type
    CurrencyPair Price, Reward;
    std::string Name;  // the key of what its bubble says
    void Describe(Members& m) { m("Uid", Uid)("Price", Price)("Reward", Reward)("Name", Name); }
};

class EnemiesDataManager : public Component<EnemiesDataManager, DataManager> {
public:
    void Reload() override;
    const EnemyDef* GetEnemyDefById(int pieceType) const;

private:
    std::vector<EnemyDef> enemies_;
};

// Keeps the cells beside a piece locked while it stands there.
class AreaLockCrossComponent : public Component<AreaLockCrossComponent>, public IPieceBoardObserver {
public:
    const std::vector<BoardPosition>& LockedCells() const { return cells_; }
    void OnAddToBoard(BoardPosition position, Piece& context) override;
    void OnRemoveFromBoard(BoardPosition position, Piece& context) override;

private:
    std::vector<BoardPosition> cells_;
};

void AddEnemies(PieceBuilders& builders);
