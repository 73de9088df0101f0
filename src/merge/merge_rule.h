// The merge rule: three like pieces become one of the next type, four give one back, five become two, ten four.
// A wishing orb stands in for one of them, and is what comes back when one does.
#pragma once
#include <functional>
#include "core/currency_pair.h"
#include "pieces/match_action_builder.h"

class ModificationPiecesAction;
struct PiecesMatched;

struct PieceMade {  // an event of the board: a merge made it, and has just been seen
    int PieceType;
    BoardPosition Position;
    bool IsFirst;  // the player had never had one
};

// What all builders share: how a merge is made, reported and rewarded.
class DefaultMatchActionBuilder : public IMatchActionBuilder {
protected:
    // Cheers, once the field has flown together; where what it became stands.
    using Announcer = std::function<void(BoardController&, const Cells& where)>;
    std::shared_ptr<ModificationPiecesAction> CreateAction(const MatchDefinitionComponent& chains,
                                                           std::vector<int> pieces, const Cells& positions,
                                                           BoardPosition to, int ignoreType, bool ignoreBoost,
                                                           Announcer announcer = {});
    virtual std::vector<CurrencyPair> GetCreateRewards(int piece) const;  // for making it
    // Tells the board and the player's statistics, before anything changes.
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
        bool ignoreBoost = false;    // the orb came back
        bool showAnnouncer = false;  // a multiple of five
    };
    static Result Calculation(int currentType, int nextType, int amountDefault, int amountCurrent, bool useBoost);

private:
    static bool UseBoost(const MatchDefinitionComponent& chains, const Cells& matchField);
};
