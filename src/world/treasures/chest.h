// Chests and bags: what is in one is drawn when it is opened. It can be merged into a better one until then.
#pragma once
#include "core/sequence.h"
#include "pieces/match_definition.h"
#include "pieces/piece_builders.h"
#include "world/rewards_store.h"

struct ChestDef {
    std::string Uid;      // the type of the chest
    int PieceAmount = 0;  // from its own table, which goes on from that of the smaller chest
    std::vector<ItemWeight> PieceWeights;
    AmountRange ProductionAmount, ResourcesAmount, CharactersAmount;  // seeds, fruit, portraits
    bool HasFind = false;                                             // and something that the player never had
    void Describe(Members& m);
};

// The sequences that all chests share.
struct ChestTables {
    static constexpr std::string_view kSeeds = "Level", kFruit = "Resources";
    static std::string PortraitsOf(int chest);
    static int PlantOf(int seed, int chest);  // what grew of it: a better bag holds older ones
    static std::vector<ItemWeight> PlantsOf(int chest);
};

class ChestsDataManager : public Component<ChestsDataManager, SequenceData> {
public:
    void Reload() override;
    const ChestDef* GetChest(int pieceType) const;  // none: nobody knows what is in it

private:
    OrderedMap<int, ChestDef> chests_;
};

class ChestPieceComponent : public Component<ChestPieceComponent>, public IPieceBoardObserver, public IRewardsSource {
public:
    Handle<RewardsStoreComponent> Rewards;
    const ChestDef* Def() const;
    Handle<Piece> ContextPiece() const { return piece_; }
    std::vector<std::string> PossiblePieces() const;  // by name, in the order of their types
    bool HasRoom() const;                             // for one piece at least
    void Open();

    void OnRegisterEntity(ECSEntity& piece) override;
    void OnAddToBoard(BoardPosition position, Piece& piece) override;
    Pieces GetRewards() override;
    void OnRewardsDropped(bool all) override;

private:
    bool IsWithinReach(int type) const;  // the player knows the piece before it
    Handle<Piece> piece_;
};

// What the player is one step away from: the lowest piece that is missing in the chains that she has begun. The finer
// ones are hers to make. Portraits are of those who wake soon: when she has all else, it is the first of one of them.
struct NextFind {
    static int Piece();
};

// What the window shows of a chest that was tapped; it opens it.
struct ChestMessage {
    static constexpr auto kWindow = "ChestMessageWindow";
    Handle<ChestPieceComponent> Chest;
};

void AddChests(PieceBuilders& builders);
