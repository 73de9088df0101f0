// Mines are worked step by step, like trees, but never run out. In each round, the player works all steps, the mine
// turns into rubble, and a builder rebuilds the mine for coins. After a number of rounds, the next level of the mine is
// built instead. Some mines are chained until the player has built a wonder.
#pragma once
#include "core/sequence.h"
#include "merge/merge_variants.h"
#include "pieces/match_definition.h"
#include "pieces/piece_builders.h"
#include "world/buildings/building.h"
#include "world/life.h"

struct PieceMineDef {
    std::string Uid;  // Piece type of the working mine.
    int Delay = 0;    // Seconds that each round adds to the rebuilding time.
    int Loop = -1;    // Rounds until the next level. -1: last level.
    int Size = 0;     // Steps in a round.
    CurrencyPair Price;
    AmountRange StepPiecesRange;
    std::string LockedByMonument;
    std::vector<CurrencyPair> StepCurrencyRewards;
    // Rewards of each step, and additional rewards of the last step. The weights of `LastPiecesRewards` are amounts.
    std::vector<ItemWeight> StepPiecesRewards, LastPiecesRewards;
    void Describe(Members& m);
};

class PiecesMineDataManager : public Component<PiecesMineDataManager, SequenceData> {
public:
    void Reload() override;
    const PieceMineDef* GetMine(int pieceType) const;
    int GetCurrentLoop(int pieceType) const;  // Rounds left until the next level, from the save. -1: last level.
    void DecrementLoop(int pieceType);

private:
    LoopSaveItem* Loop(int pieceType) const;
    OrderedMap<int, PieceMineDef> mines_;
};

class MineLifeComponent : public WorkplaceLifeComponent {
public:
    CurrencyPair Energy() const override;
    std::string Message() const override;
    std::string Price() const override;
    std::string AnalyticsLocation() const override { return "skip_mine"; }
    void OnRegisterEntity(ECSEntity& piece) override;
    Pieces GetRewards() override;
    void OnRewardsDropped(bool all) override;

protected:
    void OnTimerComplete() override;
    bool IsReplacedByRewards() const override { return false; }  // The mine turns into rubble instead.
};

// For rubble, and for mines that the player hasn't opened yet.
class MinePieceStateComponent : public PieceStateComponent {
public:
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    int Duration() const override { return UsualDuration(); }  // Events don't shorten the time.

protected:
    void InitDefParameters() override;
    bool PrepareWork(int delay) override;
    Handle<BubbleView> SetBubbleData() override;

private:
    int Worked() const { return GetPiece()->PieceType() - 1; }  // Type of the mine that became this rubble.
    bool IsUntouched() const;
    CurrencyPair price_;
};

class MineMatchActionBuilder : public LoneMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;

protected:
    int Next(const MatchDefinitionComponent& chains, int pieceType) const override;
};

// Data of the window that shows which wonder unlocks a chained mine.
struct HelpUnlockMine {
    static constexpr auto kWindow = "HelpUnlockMineWindow";
    int PieceId = -1;  // Type of the mine after it is unlocked.
};

void AddMines(PieceBuilders& builders);
