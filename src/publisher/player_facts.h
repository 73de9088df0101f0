// Facts about the player that are added to reports: progress, balances, running events.
#pragma once
#include <array>
#include <map>
#include "board/board_logic.h"
#include "engine/base/json_fwd.h"

struct PlayerFacts {
    static void AddTo(Json& details);  // Adds all facts. Throws if the game isn't loaded yet.
    // Adds only technical facts, such as the player's A/B tests.
    static void AddFew(Json& details);
};

// Counts building sites in this session: placed, finished and sped up. A component of the board logic.
class FakesCounter : public Component<FakesCounter> {
public:
    void OnRegisterEntity(ECSEntity& board_logic) override;
    void OnSpeedUpUsed(std::string_view piece);  // `piece`: the building site's name, from PieceType::ReportedAs().
    void StartSession() { counts_.clear(); }
    // Building sites that are on the board now, such as {"fakebuildings": {"A": 2}}. Null if there are none.
    Json GetDataForUserStats() const;
    // For each type of building site, such as {"fakebuildings": {"A": "2,3,1,0"}}: on the board now, placed, finished,
    // sped up. Null if nothing happened in this session.
    Json GetDataForEndSession() const;

    static Handle<FakesCounter> Current();

private:
    struct Counts {
        int placed = 0, finished = 0, sped_up = 0;
    };
    int OnBoard(int site) const;
    Handle<BoardLogicComponent> board_;
    std::map<int, Counts> counts_;
};
