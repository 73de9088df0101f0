// The merge rule: three pieces of the same type become one of the next type, five become two, ten become four. With
// four, the piece that is left over is returned. A wishing orb can replace any piece of a merge; if a piece is left
// over, the orb is returned instead.
#pragma once
#include <functional>
#include "core/currency_pair.h"
#include "pieces/match_action_builder.h"

class ModificationPiecesAction;
struct PiecesMatched;

struct PieceMade {  // Board event, raised when the merged pieces have flown together.
    int PieceType;
    BoardPosition Position;
    bool IsFirst;  // The player never had this type before.
};

// Base of all match action builders: creates the merge action, reports the merge and grants the rewards.
class DefaultMatchActionBuilder : public IMatchActionBuilder {
protected:
    // Shows praise when the merged pieces have flown together. `where`: the cells of the new pieces.
    using Announcer = std::function<void(BoardController&, const Cells& where)>;
    // Creates the merge action. `pieces`: the types of the new pieces; the last one goes to `to`. `positions`: the
    // cells of the merged pieces. Pieces that the player had before bring no reward: those of the type `ignoreType`
    // and, if `ignoreBoost` is true, the last wishing orb in `pieces`.
    std::shared_ptr<ModificationPiecesAction> CreateAction(const MatchDefinitionComponent& chains,
                                                           std::vector<int> pieces, const Cells& positions,
                                                           BoardPosition to, int ignoreType, bool ignoreBoost,
                                                           Announcer announcer = {});
    // The rewards for making a piece of this type.
    virtual std::vector<CurrencyPair> GetCreateRewards(int piece) const;
    // Raises PiecesMatched and counts the merge. Call before the board changes.
    static void Report(const MatchDefinitionComponent& chains, const PiecesMatched& match);
};

class SimpleMatchActionBuilder : public DefaultMatchActionBuilder {
public:
    static constexpr int AMOUNT_BONUS = 5;

    std::vector<int> GetKeys() const override { return {}; }
    MatchCheck Check(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                     BoardPosition position) override;
    std::shared_ptr<IBoardAction> Build(const MatchDefinitionComponent& chains, const Cells& matchField, int pieceType,
                                        BoardPosition position) override;

    struct Result {
        std::vector<int> pieces;
        bool ignoreBoost = false;    // True if the wishing orb is returned.
        bool showAnnouncer = false;  // True if the number of merged pieces is a multiple of five.
    };
    // Returns what `amountCurrent` pieces become if a merge needs `amountDefault`. `useBoost`: one of them is a wishing
    // orb.
    static Result Calculation(int currentType, int nextType, int amountDefault, int amountCurrent, bool useBoost);

private:
    // True if one of the pieces is a wishing orb.
    static bool UseBoost(const MatchDefinitionComponent& chains, const Cells& matchField);
};
