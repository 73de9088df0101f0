// Who says what a merge field becomes: one builder for each piece type, or the default for all others.
#pragma once
#include <unordered_map>
#include <vector>
#include "board/board_actions.h"
#include "core/board_position.h"

class BoardLogicComponent;
class MatchDefinitionComponent;

struct MatchCheck {
    int next = -1;   // the type that would be made
    int result = 0;  // how many pieces
    bool merges = false;
};

class IMatchActionBuilder : public Object {
public:
    virtual std::vector<int> GetKeys() const = 0;
    // Changes nothing and tells nobody.
    virtual MatchCheck Check(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                             BoardPosition position) = 0;
    // The action that performs the merge, or none. The merge is reported before the board changes, so perform it.
    virtual std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Cells& matchField,
                                                int pieceType, BoardPosition position) = 0;
};

class MatchActionBuilderComponent : public Component<MatchActionBuilderComponent, ECSEntity> {
public:
    void RegisterDefaultBuilder(std::shared_ptr<IMatchActionBuilder> builder) { default_ = std::move(builder); }
    void RegisterBuilder(const std::shared_ptr<IMatchActionBuilder>& builder);  // a type keeps its first one

    // What would merge if the piece of that cell were dropped there, that piece first; answers the type. Whoever drops
    // a piece onto its neighbour means the friends on its other side, too, unless it merges without them. In a free
    // cell it joins those beside it.
    int FindDropField(BoardPosition from, BoardPosition to, Cells& field) const;
    MatchCheck CheckMatch(const Cells& matchField, int pieceType, BoardPosition position) const;
    std::shared_ptr<IBoardAction> GetMatchAction(const Cells& matchField, int pieceType, BoardPosition position) const;

    void OnRegisterEntity(ECSEntity& boardLogic) override;

private:
    IMatchActionBuilder& For(int pieceType) const;
    Handle<BoardLogicComponent> context_;
    std::shared_ptr<IMatchActionBuilder> default_;
    std::unordered_map<int, std::shared_ptr<IMatchActionBuilder>> builders_;
};
