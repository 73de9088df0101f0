// Mines never run out for good. One is worked step by step like a tree; worked out, it falls into rubble, is propped up
// again for coins and a builder, and after so many times comes back better. Some are chained until a wonder stands.
#pragma once
#include "core/sequence.h"
#include "merge/merge_variants.h"
#include "pieces/match_definition.h"
#include "pieces/piece_builders.h"
#include "world/buildings/building.h"
#include "world/life.h"

struct PieceMineDef {
    std::string Uid;  // a working mine
    int Delay = 0;    // seconds that each time adds to the rest
    int Loop = -1;    // how often it is worked before the next level opens; -1: it is the last
    int Size = 0;     // steps
    CurrencyPair Price;
    AmountRange StepPiecesRange;
    std::string LockedByMonument;
    std::vector<CurrencyPair> StepCurrencyRewards;
    std::vector<ItemWeight> StepPiecesRewards, LastPiecesRewards;  // the latter all at once, by their weights
    void Describe(Members& m);
};

class PiecesMineDataManager : public Component<PiecesMineDataManager, SequenceData> {
public:
    void Reload() override;
    const PieceMineDef* GetMine(int pieceType) const;
    int GetCurrentLoop(int pieceType) const;  // times left; the island's save keeps them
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
    bool IsReplacedByRewards() const override { return false; }  // it falls into rubble
};

// Rubble, and a mine that nobody opened yet.
class MinePieceStateComponent : public PieceStateComponent {
public:
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    int Duration() const override { return UsualDuration(); }  // whatever event there is

protected:
    void InitDefParameters() override;
    bool Engage(int delay) override;
    Handle<BubbleView> SetBubbleData() override;

private:
    int Worked() const { return GetPiece()->PieceType() - 1; }  // the mine that it was
    bool IsUntouched() const;
    CurrencyPair price_;
};

class MineMatchActionBuilder : public LoneMatchActionBuilder {
public:
    std::vector<int> GetKeys() const override;

protected:
    int Next(const MatchDefinitionComponent& chains, int pieceType) const override;
};

// Tells what a chained mine waits for.
struct HelpUnlockMine {
    static constexpr auto kWindow = "HelpUnlockMineWindow";
    int PieceId = -1;  // the mine that it will be
};

void AddMines(PieceBuilders& builders);
