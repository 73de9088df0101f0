// Merge chains: which type comes after each piece type, and how many pieces a merge needs. Loaded once per run from
// configs/matchDefinition.data:
//     GameData<MatchDefinitionComponent>()->GetNext(type)
// Building sites are links of a chain, too. The functions leave them out unless `skipSites` is false.
#pragma once
#include <unordered_map>
#include <vector>
#include "core/entity.h"
#include "core/record.h"

class BoardLogicComponent;

struct PieceMatchDef {
    int Next = 0, Previous = 0;  // -1 at the end or the start of the chain.
    int Amount = 0;              // Pieces of this type that a merge needs. -1: never merges.
    bool IsIgnore = false;       // A building site.
    // For hints: the shape of a large piece that is merged from parts. Empty for all pieces of today's table.
    std::vector<std::vector<int>> Pattern;
    void Describe(Members& m) { m("N", Next)("P", Previous)("A", Amount)("I", IsIgnore)("Pt", Pattern); }
};

class MatchDefinitionComponent : public Component<MatchDefinitionComponent, ECSEntity> {
public:
    using Table = std::unordered_map<int, PieceMatchDef>;
    MatchDefinitionComponent() : MatchDefinitionComponent(Load()) {}  // Uses the game's own table.
    explicit MatchDefinitionComponent(std::shared_ptr<const Table> table) : table_(std::move(table)) {}

    int GetNext(int pieceId, bool skipSites = true) const { return Step(pieceId, &PieceMatchDef::Next, skipSites); }
    int GetPrevious(int pieceId, bool skipSites = true) const {
        return Step(pieceId, &PieceMatchDef::Previous, skipSites);
    }
    std::vector<int> GetChain(int pieceId, bool skipSites = true) const;
    int GetFirst(int pieceId) const;
    int GetLast(int pieceId) const;
    int GetIndexInChain(int pieceId) const;  // Starts at 1.
    int GetPieceAmountForMatch(int pieceId) const;
    std::vector<std::vector<int>> GetPattern(int pieceId) const;

    Handle<BoardLogicComponent> Logic() const { return context_; }  // Null if this isn't part of a board.
    void OnRegisterEntity(ECSEntity& entity) override;

private:
    static std::shared_ptr<const Table> Load();
    const PieceMatchDef* Find(int pieceId) const;
    int Step(int pieceId, int PieceMatchDef::* link, bool skipSites) const;
    std::shared_ptr<const Table> table_;
    Handle<BoardLogicComponent> context_;
};
