// Chests and bags. Closed ones can be merged into better ones. When the player opens a chest, the contents are chosen
// at random.
#pragma once
#include "core/sequence.h"
#include "pieces/match_definition.h"
#include "pieces/piece_builders.h"
#include "world/rewards_store.h"

struct ChestDef {
    std::string Uid;      // Name of the chest's type.
    int PieceAmount = 0;  // Number of pieces chosen from `PieceWeights`.
    // A chest also contains the pieces of the next smaller chest. An entry for the same piece replaces the chance from
    // the smaller chest; with weight 0, it removes the piece.
    std::vector<ItemWeight> PieceWeights;
    AmountRange ProductionAmount, ResourcesAmount, CharactersAmount;  // Numbers of seeds, fruit and portrait parts.
    bool HasFind = false;  // If true, the chest also contains a piece that the player never had, see NextFind.
    void Describe(Members& m);
};

// Keys of the random sequences (core/sequence.h) that chests share: for seeds, fruit and parts of portraits.
struct ChestTables {
    static constexpr std::string_view kSeeds = "Level", kFruit = "Resources";
    static std::string PortraitsOf(int chest);
    // For bags, returns the plant that grows from `seed`: better bags contain older plants. For other chests, returns
    // `seed`.
    static int PlantOf(int seed, int chest);
    static std::vector<ItemWeight> PlantsOf(int chest);
};

class ChestsDataManager : public Component<ChestsDataManager, SequenceData> {
public:
    void Reload() override;
    const ChestDef* GetChest(int pieceType) const;  // Null if the table doesn't have this chest.

private:
    OrderedMap<int, ChestDef> chests_;
};

class ChestPieceComponent : public Component<ChestPieceComponent>, public IPieceBoardObserver, public IRewardsSource {
public:
    Handle<RewardsStoreComponent> Rewards;
    const ChestDef* Def() const;
    Handle<Piece> ContextPiece() const { return piece_; }
    // Names of all piece types that the chest may contain, sorted by id.
    std::vector<std::string> PossiblePieces() const;
    bool HasRoom() const;  // True if there is room for at least one piece.
    void Open();

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    Pieces GetRewards() override;
    void OnRewardsDropped(bool all) override;

private:
    // True if the player has found the previous type in the chain. For fruit, this is the bed on which the fruit grows.
    bool IsWithinReach(int type) const;
    Handle<Piece> piece_;
};

// The piece that a chest with `HasFind` adds: one that the player never had. The piece continues a chain that the
// player has begun, and has the lowest possible level, at most 6. If there is none: the first part of a portrait, for
// one of the next two islanders. -1 if the player has those, too.
struct NextFind {
    static int Piece();
};

// Content of the window that shows what a tapped chest may contain, and opens the chest.
struct ChestMessage {
    static constexpr auto kWindow = "ChestMessageWindow";
    Handle<ChestPieceComponent> Chest;
};

void AddChests(PieceBuilders& builders);
