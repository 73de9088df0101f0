// What reports tell about the player beside what happened: how far she has come, what she has, which events run.
#pragma once
#include <array>
#include <map>
#include "board/board_logic.h"
#include "engine/base/json_fwd.h"

struct PlayerFacts {
    static void AddTo(Json& details);  // all of them; throws while the game isn't loaded
    static void AddFew(Json& details);
};

// Counts building sites on the board of this session: placed, finished and hurried. A component of the board logic.
class FakesCounter : public Component<FakesCounter> {
public:
    void OnRegisterEntity(ECSEntity& board_logic) override;
    void OnSpeedUpUsed(std::string_view piece);  // by the name of what is built
    void StartSession() { counts_.clear(); }
    Json GetDataForUserStats() const;   // {"fakebuildings": {"A": 2}}: those that stand there; null for none
    Json GetDataForEndSession() const;  // "2,3,1,0": there, placed, finished, hurried; null when nothing happened

    static Handle<FakesCounter> Current();

private:
    struct Counts {
        int placed = 0, finished = 0, hurried = 0;
    };
    int OnBoard(int site) const;
    Handle<BoardLogicComponent> board_;
    std::map<int, Counts> counts_;
};
