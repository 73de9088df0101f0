// The pages of the Book of Things at one moment: seven tabs with chains of pieces. The functions
// GetCodexItemsForChain... return single chains, for the windows of quests and seasons.
#pragma once
#include <limits>
#include <optional>
#include <string>
#include <vector>
#include "core/currency_pair.h"

class CodexDataManager;

enum class CodexTabName { Characters, Main, Production, Holders, Chests, Other, Event };

enum class CodexItemState {
    Unknown,
    FullLock,  // Shown as a question mark.
    // Shown as a shadow: the player has found the piece before this one, a later piece, or a part of the islander's
    // portrait.
    PartLock,
    PendingReward,  // Found, but the gift is unclaimed.
    Unlocked,
    Highlighted  // Found, and the piece for which the chain is shown.
};

struct CodexItemDef {
    int Piece;
    CodexItemState State = CodexItemState::Unknown;
    std::vector<CurrencyPair> PendingReward;
    bool ShowArrow = false;  // An arrow to the next item.
    bool HideCaption = false;
};

struct CodexChainDef {
    std::string Name;  // Localized.
    std::vector<CodexItemDef> ItemDefs;
    bool IsHero = false;  // True for the chain of all islanders.
};

struct CodexTabDef {
    CodexTabName Tab;
    // Chains of events are missing until the player has found one of their pieces.
    std::vector<CodexChainDef> ChainDefs;
    bool PendingReward = false;

    std::string Name() const;  // The name of `Tab`, such as "Characters".
};

struct CodexContent {
    int InstanceId;  // Unique: each call of Build() uses the next number.
    std::vector<CodexTabDef> TabDefs;

    bool PendingReward() const;
    const CodexChainDef* GetChainDefByFirstItemId(int id) const;
    static CodexContent Build(const CodexDataManager& codex);
};

struct CodexChainLook {
    bool HideCaptions = false;
    bool AllowRewards = true;     // False: pieces with an unclaimed gift are shown as Unlocked.
    bool AllowHighlight = false;  // Highlights the target if the player has found it.
};
constexpr int kWholeChain = std::numeric_limits<int>::max();

std::vector<CodexItemDef> GetCodexItemsForChain(const CodexDataManager& codex, const std::vector<int>& chain);
// Returns at most `length` items of the target's chain. With AllowHighlight, these include the target and the piece
// after it; without, they are the first ones.
std::vector<CodexItemDef> GetCodexItemsForChainAndFocus(const CodexDataManager& codex, int target, int length,
                                                        CodexChainLook look);
std::vector<CodexItemDef> GetCodexItemsForChainStartingFrom(const CodexDataManager& codex, int target,
                                                            int skipFromStart, int skipFromEnd, int length,
                                                            CodexChainLook look);

struct CodexModel {  // Pass this to UIService::ShowWindow().
    static constexpr auto kWindow = "CodexWindow";
    std::optional<CodexTabName> Tab = {};  // Null: the first tab with an unclaimed gift.
    // First piece of the chain to scroll to. 0: the first chain with an unclaimed gift.
    int Chain = 0;
};
