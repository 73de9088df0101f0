// The Book of Things in the player's profile.
#pragma once
#include <string>
#include <vector>
#include "profile/saved_part.h"

enum class CodexState { Normal, PendingReward };

struct CodexChainState {             // For one merge chain.
    std::vector<int> Unlocked;       // Piece types that the player has found, oldest first.
    std::vector<int> PendingReward;  // Found types whose gift is unclaimed.

    std::string Serialize() const;  // "1000101:0;1000102:1;", with 1 for an unclaimed gift.
    bool Deserialize(std::string_view text);
};
using CodexStates = OrderedMap<int, CodexChainState>;  // Keys: the first piece type of each chain.

struct CodexSaveComponent : SavedPart<CodexSaveComponent> {
    CodexStates Data;
    CodexState State = CodexState::Normal;
    void Describe(Members& m) override { m("Data", Data)("State", State); }
    void Collect() override;
};
