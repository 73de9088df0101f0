// Wonders grow: points raise their level, piece by piece. So do the plinths on which they will stand.
#pragma once
#include "board/piece.h"
#include "board/piece_board_observer.h"
#include "fields/field_def.h"

class UpgradeablePieceComponent : public Component<UpgradeablePieceComponent, ECSEntity>,
                                  public IPieceBoardObserver,
                                  public ISavedPart {
public:
    // What each level costs, the first one nothing. Without a list: as its making says.
    explicit UpgradeablePieceComponent(std::vector<int> levels = {}) : levels_(std::move(levels)) {}

    int Level() const { return std::min(level_, std::max(0, GetMaxLevel())); }  // from 0
    int Points() const { return points_; }
    int GetMaxLevel() const { return static_cast<int>(levels_.size()) - 1; }
    bool IsReachedMaxLevel() const { return level_ >= GetMaxLevel(); }
    int GetNextLevelPoints(int level) const;  // from that one to the next
    float GetNextLevelPercent() const;

    int AddPoints(int points, bool isUpdateView);  // answers the level; what the last one doesn't need is lost
    Signal<bool> OnUpgrade;                        // points without a new level; whether to show it
    Signal<> OnLevel;

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void SaveTo(FieldDefComponent& save) const override;

private:
    Handle<Piece> piece_;
    std::vector<int> levels_;
    int level_ = 0, points_ = 0;  // as saved: a table of another day may have had more levels
};

// How many points a piece gives, by the type that takes it: the wonder of its chain and, from the last piece before
// that, also its plinth.
OrderedMap<int, int> UpgradesOf(const Piece& piece);
