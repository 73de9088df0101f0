// Decides what the pieces of a merge field become. A piece type can have an IMatchActionBuilder of its own; all others
// use the default one.
#pragma once
#include <unordered_map>
#include <vector>
#include "board/board_actions.h"
#include "core/board_position.h"

class BoardLogicComponent;
class MatchDefinitionComponent;

struct MatchCheck {
    int next = -1;   // Type of the new pieces. Also set if there are too few pieces to merge.
    int result = 0;  // Number of pieces after the merge, including one that is left over.
    bool merges = false;
};

class IMatchActionBuilder : public Object {
public:
    // The piece types that use this builder. Empty for the default builder.
    virtual std::vector<int> GetKeys() const = 0;
    // Returns what Build() would do, but changes nothing and raises no events.
    virtual MatchCheck Check(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                             BoardPosition position) = 0;
    // Returns the action that performs the merge, or null if the field can't merge. Always perform the action: the
    // event PiecesMatched has already been raised.
    virtual std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Cells& matchField,
                                                int pieceType, BoardPosition position) = 0;
};

class MatchActionBuilderComponent : public Component<MatchActionBuilderComponent, ECSEntity> {
public:
    void RegisterDefaultBuilder(std::shared_ptr<IMatchActionBuilder> builder) { default_ = std::move(builder); }
    // Has no effect for types that already have a builder.
    void RegisterBuilder(const std::shared_ptr<IMatchActionBuilder>& builder);

    // Finds the cells that would merge if the piece at `from` were dropped at `to`. `from` comes first. Returns the
    // type of the merging pieces, -1 if there are none; CheckMatch() tells whether they are enough.
    // If `to` is free, the piece joins those of its type beside `to`. If `from` and `to` are neighbours, the pieces
    // behind `from` are added only if the merge needs them.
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
