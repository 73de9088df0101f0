// Merge chains: what each piece type becomes, and how many it takes. Loaded once a run from
// configs/matchDefinition.data and shared by everybody who asks:
//     GameData<MatchDefinitionComponent>()->GetNext(type)
// Building sites stand between the types of a chain; "real" questions step over them.
#pragma once
#include <unordered_map>
#include <vector>
#include "core/entity.h"
#include "core/record.h"

class BoardLogicComponent;

struct PieceMatchDef {
    int Next = 0, Previous = 0;             // -1: the end, the start of the chain
    int Amount = 0;                         // of like pieces that a merge takes; -1: can't be merged
    bool IsIgnore = false;                  // a building site
    std::vector<std::vector<int>> Pattern;  // the shape in which hints show free cells
    void Describe(Members& m) { m("N", Next)("P", Previous)("A", Amount)("I", IsIgnore)("Pt", Pattern); }
};

class MatchDefinitionComponent : public Component<MatchDefinitionComponent, ECSEntity> {
public:
    using Table = std::unordered_map<int, PieceMatchDef>;
    MatchDefinitionComponent() : MatchDefinitionComponent(Load()) {}  // the game's own
    explicit MatchDefinitionComponent(std::shared_ptr<const Table> table) : table_(std::move(table)) {}

    int GetNext(int pieceId, bool checkOnlyRial = true) const {
        return Step(pieceId, &PieceMatchDef::Next, checkOnlyRial);
    }
    int GetPrevious(int pieceId, bool checkOnlyRial = true) const {
        return Step(pieceId, &PieceMatchDef::Previous, checkOnlyRial);
    }
    std::vector<int> GetChain(int pieceId, bool checkOnlyRial = true) const;
    int GetFirst(int pieceId) const;
    int GetLast(int pieceId) const;
    int GetIndexInChain(int pieceId) const;  // from 1
    int GetPieceAmountForMatch(int pieceId) const;
    std::vector<std::vector<int>> GetPattern(int pieceId) const;

    Handle<BoardLogicComponent> Logic() const { return context_; }  // none off the board
    void OnRegisterEntity(ECSEntity& entity) override;

private:
    static std::shared_ptr<const Table> Load();
    const PieceMatchDef* Find(int pieceId) const;
    int Step(int pieceId, int PieceMatchDef::*link, bool checkOnlyRial) const;
    std::shared_ptr<const Table> table_;
    Handle<BoardLogicComponent> context_;
};
