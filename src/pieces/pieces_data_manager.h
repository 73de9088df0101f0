// What pieces are worth and how they behave in play, from five tables. piece_type.h says what they are.
#pragma once
#include <functional>
#include <optional>
#include "core/currency_pair.h"
#include "core/sequence.h"

struct SimplePieceDef {
    std::string Uid;  // an abbreviation or an id
    int Delay = 0;    // seconds it takes to build, and other times of the type
    int Id() const;   // -1 for a name that is no type
protected:
    void DescribeBase(Members& m) { m("Uid", Uid)("Delay", Delay); }
};

struct PieceMakingDef : SimplePieceDef {  // one level of what a wonder makes
    int PieceAmount = 0;
    CurrencyPair Price;
    std::vector<CurrencyPair> StepRewards;
    std::vector<ItemWeight> PieceWeights;
    int UpgradePrice = 0;
    int Id() const;  // its Uid may go on behind a "_"
    void Describe(Members& m) {
        DescribeBase(m);
        m("PieceAmount", PieceAmount)("Price", Price)("StepRewards", StepRewards)("PieceWeights", PieceWeights)(
            "UpgradePrice", UpgradePrice);
    }
};

struct PieceReproductionDef : SimplePieceDef {  // harvests of a bed
    int Limit = 0;
    std::string Obstacle;  // what it is when nothing grows any more
    CurrencyPair StepReward;
    std::string ReproductionId;
    AmountRange ReproductionRange, ExtraRange;
    std::string EndQuest;
    int ObstacleType() const;
    void Describe(Members& m) {
        DescribeBase(m);
        m("Limit", Limit)("Obstacle", Obstacle)("StepReward", StepReward)("ReproductionId", ReproductionId)(
            "ReproductionRange", ReproductionRange)("ExtraRange", ExtraRange)("EndQuest", EndQuest);
    }
};

struct PieceCanUpgradeDef : SimplePieceDef {  // what it adds to its wonder
    int UpgradePoints = 0;
    void Describe(Members& m) {
        DescribeBase(m);
        m("UpgradePoints", UpgradePoints);
    }
};

struct SpawnPieceDef : SimplePieceDef {  // what a surprise lets out
    std::vector<CurrencyPair> SpawnPieces;
    void Describe(Members& m) {
        DescribeBase(m);
        m("SpawnPieces", SpawnPieces);
    }
};

struct PieceDef : SimplePieceDef {
    std::optional<CurrencyPair> SpawnResources;  // what it holds, when it is money or light
    std::optional<CurrencyPair> ExchangePrice, ClonePrice;
    std::vector<CurrencyPair> CreateRewards;  // given when a merge makes it
    std::vector<CurrencyPair> SpawnPieces;
    std::vector<CurrencyPair> UnlockBonus;  // for finding it

    std::vector<PieceMakingDef> MakingDef;  // from the other tables
    std::optional<PieceReproductionDef> ReproductionDef;
    std::optional<PieceCanUpgradeDef> UpgradeDef;

    std::string Name() const;  // in the player's language
    void Describe(Members& m) {
        DescribeBase(m);
        m("SpawnResources", SpawnResources)("ExchangePrice", ExchangePrice)("ClonePrice", ClonePrice)(
            "CreateRewards", CreateRewards)("SpawnPieces", SpawnPieces)("UnlockBonus", UnlockBonus);
    }
};

class PiecesDataManager : public Component<PiecesDataManager, SequenceData> {
public:
    void Reload() override;
    const PieceDef* GetPieceDef(int id) const;
    const SpawnPieceDef* GetSpawnDef(int id) const;
    void SetSpawnPieces(int surprise, std::vector<CurrencyPair> pieces);  // while an event runs
    int GetReproductionPieceIdByObstaclePieceId(int obstacleId) const;    // which bed was it; -1

private:
    std::unordered_map<int, PieceDef> pieces_;
    std::unordered_map<int, SpawnPieceDef> patterns_;
    std::unordered_map<int, int> beds_;  // by what they become
};

const PieceDef* GetPieceDef(int id);  // of the game data; none for an unknown piece
