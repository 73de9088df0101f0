// The pages of the Book of Things as they stand at one moment: seven tabs of chains of pieces. And single chains, as
// quests and seasons show them around the piece they are about.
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
    FullLock,       // a question mark
    PartLock,       // a shadow: the one before it is known, or a later one
    PendingReward,  // known, its gift waits
    Unlocked,
    Highlighted  // the known piece that a chain is shown for
};

struct CodexItemDef {
    int Piece;
    CodexItemState State = CodexItemState::Unknown;
    std::vector<CurrencyPair> PendingReward;
    bool ShowArrow = false;  // to the next one
    bool HideCaption = false;
};

struct CodexChainDef {
    std::string Name;  // as players read it
    std::vector<CodexItemDef> ItemDefs;
    bool IsHero = false;  // the islanders
};

struct CodexTabDef {
    CodexTabName Tab;
    std::vector<CodexChainDef> ChainDefs;  // those of events only once any of their pieces is known
    bool PendingReward = false;

    std::string Name() const;  // "Characters"
};

struct CodexContent {
    int InstanceId;  // differs from that of all earlier ones
    std::vector<CodexTabDef> TabDefs;

    bool PendingReward() const;
    const CodexChainDef* GetChainDefByFirstItemId(int id) const;
    static CodexContent Build(const CodexDataManager& codex);
};

struct CodexChainLook {
    bool HideCaptions = false;
    bool AllowRewards = true;     // otherwise a piece whose gift waits looks like all known ones
    bool AllowHighlight = false;  // of the piece that was asked for
};
constexpr int kWholeChain = std::numeric_limits<int>::max();

std::vector<CodexItemDef> GetCodexItemsForChain(const CodexDataManager& codex, const std::vector<int>& chain);
// `length` items of the chain, up to the one after the target. Empty for a piece without a chain.
std::vector<CodexItemDef> GetCodexItemsForChainAndFocus(const CodexDataManager& codex, int target, int length,
                                                        CodexChainLook look);
std::vector<CodexItemDef> GetCodexItemsForChainStartingFrom(const CodexDataManager& codex, int target,
                                                            int skipFromStart, int skipFromEnd, int length,
                                                            CodexChainLook look);

struct CodexModel {  // the window
    static constexpr auto kWindow = "CodexWindow";
    std::optional<CodexTabName> Tab = {};  // none: where the first gift waits
    int Chain = 0;                         // to scroll to, by its first piece
};
