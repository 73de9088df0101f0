// What is cleared away step by step: trees, fallow beds, parcels that are worked open. A tree of level N takes N steps;
// each costs energy, takes its time and drops pieces, and the last one leaves a chest. The numbers of a step are those
// of its own level, whatever the tree's: a big tree begins like a small one.
#pragma once
#include "board/piece_type.h"
#include "core/currency_pair.h"
#include "core/sequence.h"
#include "pieces/match_definition.h"

struct ObstacleDef {
    std::string Uid;      // the type of the obstacle
    std::string ChestId;  // what its last step leaves; "": what any other step does
    int Delay = 0;        // seconds of the last step
    CurrencyPair Price;
    std::vector<CurrencyPair> StepRewards;
    int PieceAmount = 0;
    std::vector<ItemWeight> PieceWeights;
    AmountRange ProductionAmount, CharactersAmount;  // seeds of the player's level, portraits
    std::optional<AmountRange> HoldersAmount;        // parcels

    int Piece() const { return PieceType::Parse(Uid); }
    int Chest() const { return PieceType::Parse(ChestId); }
    void Describe(Members& m);
};

class ObstaclesDataManager : public Component<ObstaclesDataManager, SequenceData> {
public:
    using Pieces = OrderedMap<int, int>;
    void Reload() override;

    const ObstacleDef* GetStep(int piece, int step) const;  // the last one serves for all later steps; none: unknown
    Pieces GetPiecesByStep(int piece, int step) const;
    Pieces GetPiecesByLastStep(int piece, int step) const;
    void GetHolderPieces(int amount, Pieces& pieces) const;
    void GetMainPieces(const ObstacleDef& def, Pieces& pieces) const;

    // The wonder of these chains is being built: their trees drop by their other weights from now on.
    void ReplaceWeightsByBranch(PieceTypeBranch branch, bool isReinitSequence);
    void UpdateSequence();  // a crop has retired
    Signal<> OnCropRetired;

    // Neither stands nor is being built.
    bool CurrentMonumentIsLocked(int id) const;
    std::optional<int> TryGetLockedMonuments(int ignore = -1) const;  // the next one, of a chain that the player knows

    // What nobody grows any more is drawn as the coins or lamplight that it was worth.
    static inline bool (*CheckProductionDead)(int piece) = [](int) { return false; };

private:
    std::shared_ptr<MatchDefinitionComponent> chains_ = New<MatchDefinitionComponent>();
    std::vector<ObstacleDef> defs_;                                  // by type, ascending
    std::unordered_map<int, std::vector<std::size_t>> steps_, own_;  // of a chain, by its first type; of a type
    std::vector<int> monuments_;                                     // ascending
};
