// Prices, rewards, times and drops of each piece type, from five tables. The types themselves are in
// board/piece_type.h.
#pragma once
#include <functional>
#include <optional>
#include "core/currency_pair.h"
#include "core/sequence.h"

struct SimplePieceDef {
    std::string Uid;  // Name or id of the piece type.
    int Delay = 0;    // In seconds. For example, the building time, or the time between two harvests.
    int Id() const;   // -1 if there is no such type.
protected:
    void DescribeBase(Members& m) { m("Uid", Uid)("Delay", Delay); }
};

struct PieceMakingDef : SimplePieceDef {  // What a wonder produces at one of its levels.
    int PieceAmount = 0;
    CurrencyPair Price;
    std::vector<CurrencyPair> StepRewards;
    std::vector<ItemWeight> PieceWeights;
    int UpgradePrice = 0;
    int Id() const;  // Ignores the level in `Uid`, such as "_1".
    void Describe(Members& m) {
        DescribeBase(m);
        m("PieceAmount", PieceAmount)("Price", Price)("StepRewards", StepRewards)("PieceWeights", PieceWeights)(
            "UpgradePrice", UpgradePrice);
    }
};

struct PieceReproductionDef : SimplePieceDef {  // The harvests of a bed.
    int Limit = 0;
    std::string Obstacle;  // The fallow bed that remains after the last harvest.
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

struct PieceCanUpgradeDef : SimplePieceDef {  // A piece that can improve its wonder.
    int UpgradePoints = 0;
    void Describe(Members& m) {
        DescribeBase(m);
        m("UpgradePoints", UpgradePoints);
    }
};

// The pieces that an event's surprise releases when it comes from a merge or another piece. `Uid` is a placeholder,
// such as "Dynamic_A2" for the surprise of level 2 in the first chain of each event.
struct SpawnPieceDef : SimplePieceDef {
    std::vector<CurrencyPair> SpawnPieces;
    void Describe(Members& m) {
        DescribeBase(m);
        m("SpawnPieces", SpawnPieces);
    }
};

struct PieceDef : SimplePieceDef {
    std::optional<CurrencyPair> SpawnResources;  // Only for pieces that the player collects as a currency.
    std::optional<CurrencyPair> ExchangePrice, ClonePrice;
    std::vector<CurrencyPair> CreateRewards;  // Granted when the piece is made by a merge.
    std::vector<CurrencyPair> SpawnPieces;
    std::vector<CurrencyPair> UnlockBonus;  // Granted when the player finds the first piece of this type.

    // The next three come from other tables.
    std::vector<PieceMakingDef> MakingDef;
    std::optional<PieceReproductionDef> ReproductionDef;
    std::optional<PieceCanUpgradeDef> UpgradeDef;

    std::string Name() const;  // In the player's language.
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
    // Sets which pieces come out of a surprise. An event fills its surprises when it begins, and empties them when it
    // ends.
    void SetSpawnPieces(int surprise, std::vector<CurrencyPair> pieces);
    // The bed that a fallow bed was before; -1 if there is none.
    int GetReproductionPieceIdByObstaclePieceId(int obstacleId) const;

private:
    std::unordered_map<int, PieceDef> pieces_;
    std::unordered_map<int, SpawnPieceDef> patterns_;
    std::unordered_map<int, int> beds_;  // The type of each bed, by the type of its fallow bed.
};

const PieceDef* GetPieceDef(int id);  // From the game data. Null for an unknown type.
