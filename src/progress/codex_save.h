// What the profile keeps of the Book of Things.
#pragma once
#include <string>
#include <vector>
#include "profile/saved_part.h"

enum class CodexState { Normal, PendingReward };

struct CodexChainState {             // of one merge chain
    std::vector<int> Unlocked;       // piece types found, in that order
    std::vector<int> PendingReward;  // those whose gift still waits

    std::string Serialize() const;  // "1000101:0;1000102:1;", 1 where a gift waits
    bool Deserialize(std::string_view text);
};
using CodexStates = OrderedMap<int, CodexChainState>;  // by the first piece of the chain

struct CodexSaveComponent : SavedPart<CodexSaveComponent> {
    CodexStates Data;
    CodexState State = CodexState::Normal;
    void Describe(Members& m) override { m("Data", Data)("State", State); }
    void Collect() override;
};
