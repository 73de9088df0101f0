// The level of a wonder or plinth. Each piece that the player adds gives points, and enough points raise the level.
#pragma once
#include "board/piece.h"
#include "board/piece_board_observer.h"
#include "fields/field_def.h"

class UpgradeablePieceComponent : public Component<UpgradeablePieceComponent, ECSEntity>,
                                  public IPieceBoardObserver,
                                  public ISavedPart {
public:
    // `levels`: the points that each level needs. The first entry isn't used, since nothing is needed for level 0.
    // Empty: uses the wonder's table (PieceMakingDef::UpgradePrice).
    explicit UpgradeablePieceComponent(std::vector<int> levels = {}) : levels_(std::move(levels)) {}

    int Level() const { return std::min(level_, std::max(0, GetMaxLevel())); }  // The lowest level is 0.
    int Points() const { return points_; }
    int GetMaxLevel() const { return static_cast<int>(levels_.size()) - 1; }
    bool IsReachedMaxLevel() const { return level_ >= GetMaxLevel(); }
    int GetNextLevelPoints(int level) const;  // Points needed from `level` to the next one.
    // Progress towards the next level, as a fraction from 0 to 1.
    float GetNextLevelPercent() const;

    // Returns the new level. Points beyond the highest level are lost.
    int AddPoints(int points, bool isUpdateView);
    // Raised when there are new points towards the next level. The bool is `isUpdateView` of AddPoints().
    Signal<bool> OnUpgrade;
    Signal<> OnLevelUp;

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    void SaveTo(FieldDefComponent& save) const override;

private:
    Handle<Piece> piece_;
    std::vector<int> levels_;
    // As in the save. `level_` can be higher than the table allows now, see Level().
    int level_ = 0, points_ = 0;
};

// Returns the points that a piece gives, by the type of the wonder or plinth that takes the piece. Every piece of a
// chain gives points to the wonder. The top piece also gives one point to the plinth.
OrderedMap<int, int> UpgradesOf(const Piece& piece);
