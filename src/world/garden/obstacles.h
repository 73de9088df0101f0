// Obstacles: pieces that the player clears step by step, such as trees, fallow beds and parcels. A tree of level N
// takes N steps. Each step costs energy, takes some time and drops pieces; the last one leaves a chest.
//
// The table has a row for each type. Step N uses the row of level N, whatever the level of the tree: a big tree begins
// like a small one.
#pragma once
#include "board/piece_type.h"
#include "core/currency_pair.h"
#include "core/sequence.h"
#include "pieces/match_definition.h"

struct ObstacleDef {
    std::string Uid;  // Name of the piece type.
    // Type of the chest that the last step leaves. Empty: the last step drops the same pieces as other steps.
    std::string ChestId;
    int Delay = 0;  // Duration of the last step, in seconds.
    CurrencyPair Price;
    std::vector<CurrencyPair> StepRewards;
    int PieceAmount = 0;
    std::vector<ItemWeight> PieceWeights;
    AmountRange ProductionAmount, CharactersAmount;  // Number of seeds and of portrait parts per step.
    std::optional<AmountRange> HoldersAmount;        // Number of parcel parts per step.

    int Piece() const { return PieceType::Parse(Uid); }
    int Chest() const { return PieceType::Parse(ChestId); }
    void Describe(Members& m);
};

class ObstaclesDataManager : public Component<ObstaclesDataManager, SequenceData> {
public:
    using Pieces = OrderedMap<int, int>;
    void Reload() override;

    // Returns the row for this step, counted from 0. Steps after the last row use the last row. Null for unknown types.
    const ObstacleDef* GetStep(int piece, int step) const;
    Pieces GetPiecesByStep(int piece, int step) const;
    Pieces GetPiecesByLastStep(int piece, int step) const;
    void GetHolderPieces(int amount, Pieces& pieces) const;
    void GetMainPieces(const ObstacleDef& def, Pieces& pieces) const;

    // Replaces a chest of a chain whose wonder the player has: returns a chest of the same level, from a chain whose
    // wonder is still missing. Returns all other pieces unchanged, also if no wonder is missing. Treats the wonder
    // `built` as built, even if it isn't yet.
    int GetUsefulChest(int piece, int built = PieceType::None) const;

    // Switches the trees of these chains to their other drop chances, `WeightAlternative`. Call when the wonder of
    // these chains is being built.
    void ReplaceWeightsByBranch(PieceTypeBranch branch, bool isReinitSequence);
    void UpdateSequence();  // Replaces the pieces of retired crops in all drops. Call when a crop has retired.
    Signal<> OnCropRetired;

    // True if this wonder isn't built, and no builder is working on it.
    bool CurrentMonumentIsLocked(int id) const;
    // Returns the first wonder that still has to be built, among the chains that the player knows. Empty if there is
    // none.
    std::optional<int> TryGetLockedMonuments(int ignore = -1) const;

    // True if this piece belongs to a retired crop, which the player has given up. Such pieces are replaced by coins or
    // lamplight.
    static inline bool (*CheckProductionDead)(int piece) = [](int) { return false; };

private:
    std::shared_ptr<MatchDefinitionComponent> chains_ = New<MatchDefinitionComponent>();
    std::vector<ObstacleDef> defs_;  // Sorted by type.
    // Indices in `defs_`. `steps_`: all rows of a chain, by the first type of the chain. `own_`: the row of each type.
    std::unordered_map<int, std::vector<std::size_t>> steps_, own_;
    std::vector<int> monuments_;  // All wonders, sorted by type.
};
