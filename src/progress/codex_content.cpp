#include "progress/codex_content.h"
#include <algorithm>
#include "board/piece_type.h"
#include "core/localization.h"
#include "engine/base/enum_names.h"
#include "engine/base/holds.h"
#include "pieces/pieces_data_manager.h"
#include "progress/codex.h"

namespace {
using enum CodexItemState;

struct Row {
    std::string key;
    int first;
};
std::vector<Row> Letters(std::string_view start, int first, char last) {
    std::vector<Row> rows;
    for (char letter = 'A'; letter <= last; ++letter, first += 100)
        rows.push_back({std::string(start) + letter, first});
    return rows;
}

std::vector<Row> RowsOf(CodexTabName tab) {
    using namespace PieceType;
    std::vector<Row> rows;
    switch (tab) {
        case CodexTabName::Characters:
            return {};
        case CodexTabName::Main:
            return Letters("", A1, 'M');
        case CodexTabName::Production:
            rows = Letters("PR_", PR_A1, 'K');
            std::rotate(rows.begin(), rows.begin() + 2, rows.begin() + 3);  // Strawberries (PR_C) come first.
            return rows;
        case CodexTabName::Holders:
            return Letters("HL_", HL1_A, 'M');
        case CodexTabName::Chests:
            rows = Letters("CH_", CH1_A, 'M');
            rows.insert(rows.begin(), {{"CH_TR", CH1_TR}, {"SK_PR", SK1_PR}});
            return rows;
        case CodexTabName::Other:
            return {{"Mana", Mana1},         {"Soft", Soft1},   {"Hard", Hard1},  {"Boost_CR", Boost_CR1},
                    {"Boost_WR", Boost_WR1}, {"EXT_A", EXT_A1}, {"EXT_B", EXT_B1}};
        case CodexTabName::Event:
            rows = Letters("E_SP_", E_SP_A1, 'H');
            for (auto& row : std::initializer_list<Row>{{"E1_CH_A", E1_CH1_A},
                                                        {"E1_CH_B", E1_CH1_B},
                                                        {"E2_CH_A", E2_CH1_A},
                                                        {"E2_CH_B", E2_CH1_B},
                                                        {"E3_CH_A", E3_CH1_A},
                                                        {"E3_CH_B", E3_CH1_B},
                                                        {"SN_CH_A", SN_CH1_A},
                                                        {"SN_CH_B", SN_CH1_B},
                                                        {"E1_A", E1_A1},
                                                        {"E2_A", E2_A1},
                                                        {"E3_A", E3_A1},
                                                        {"SN_A", SN_A1},
                                                        {"SN_B", SN_B1}})
                rows.push_back(row);
            return rows;
    }
    return {};
}

bool IsKnown(const CodexItemDef& item) { return item.State == PendingReward || item.State == Unlocked; }

void EnsureThatNoLockedItemsBetweenUnlocked(std::vector<CodexItemDef>& items) {
    bool later = false;
    for (auto item = items.rbegin(); item != items.rend(); ++item) {
        if (IsKnown(*item)) later = true;
        else if (later && item->State == FullLock) item->State = PartLock;
    }
}

bool HasUnclaimedGift(const CodexDataManager& codex, const CodexChainDef& chain) {
    return std::ranges::any_of(chain.ItemDefs, [&](auto& item) {
        return item.State == PendingReward || (chain.IsHero && codex.IsAnyPendingRewardForCharChain(item.Piece));
    });
}

// Returns the items of `chain` and the index of `target`. The index is -1 unless `look` allows highlighting.
std::pair<std::vector<CodexItemDef>, int> GetCustomChain(const CodexDataManager& codex, int target,
                                                         const std::vector<int>& chain, CodexChainLook look) {
    auto items = GetCodexItemsForChain(codex, chain);
    int highlighted = -1;
    bool previous = false;
    for (std::size_t i = 0; i < items.size(); ++i) {
        auto& item = items[i];
        const bool known = IsKnown(item);
        if (!known) item.State = previous ? PartLock : FullLock;
        else if (!look.AllowRewards) item.State = Unlocked;
        if (look.AllowHighlight && item.Piece == target) {
            highlighted = static_cast<int>(i);
            if (item.State == Unlocked) item.State = Highlighted;
        }
        item.HideCaption = look.HideCaptions;
        previous = known;
    }
    return {std::move(items), highlighted};
}
std::vector<CodexItemDef> Cut(std::vector<CodexItemDef> items, int from, int length) {
    const int size = static_cast<int>(items.size());
    from = std::clamp(from, 0, size);
    items.resize(from + std::clamp(length, 0, size - from));
    items.erase(items.begin(), items.begin() + from);
    return items;
}
}  // namespace

std::vector<CodexItemDef> GetCodexItemsForChain(const CodexDataManager& codex, const std::vector<int>& chain) {
    const auto is_char = [](int id) { return PieceType::Is(id, PieceTypeFilter::Character); };
    const bool heroes = std::ranges::all_of(chain, is_char);
    std::vector<CodexItemDef> items;
    bool previous = false;
    for (const int id : chain) {
        if (PieceType::Is(id, PieceTypeFilter::Fake)) continue;
        const auto* state = codex.GetChainState(heroes ? codex.Chains().GetFirst(id) : chain.front());
        const bool known = state && Holds(state->Unlocked, id);
        const bool waits = known && Holds(state->PendingReward, id);
        auto& item = items.emplace_back(id);
        item.ShowArrow = id != chain.back();
        if (const auto* def = waits ? GetPieceDef(id) : nullptr) item.PendingReward = def->UnlockBonus;
        if (known) item.State = waits ? PendingReward : Unlocked;
        else if (heroes)
            item.State = codex.IsAnyPieceUnlockedInChain(codex.Chains().GetChain(id)) ? PartLock : FullLock;
        else item.State = previous ? PartLock : FullLock;
        previous = known;
    }
    EnsureThatNoLockedItemsBetweenUnlocked(items);
    return items;
}

std::vector<CodexItemDef> GetCodexItemsForChainAndFocus(const CodexDataManager& codex, int target, int length,
                                                        CodexChainLook look) {
    auto [items, highlighted] = GetCustomChain(codex, target, codex.Chains().GetChain(target), look);
    EnsureThatNoLockedItemsBetweenUnlocked(items);
    const int size = static_cast<int>(items.size());
    if (length >= size) return std::move(items);
    return Cut(std::move(items), std::min(std::max(0, highlighted - length + 2), size - length), length);
}
std::vector<CodexItemDef> GetCodexItemsForChainStartingFrom(const CodexDataManager& codex, int target,
                                                            int skipFromStart, int skipFromEnd, int length,
                                                            CodexChainLook look) {
    auto items = GetCustomChain(codex, target, codex.Chains().GetChain(target), look).first;
    const int size = std::max(0, static_cast<int>(items.size()) - skipFromEnd);
    items = Cut(std::move(items), 0, size);
    if (size < length) return items;
    return Cut(std::move(items), std::min(skipFromStart, size - length), length);
}

std::string CodexTabDef::Name() const { return std::string(kEnumNames<CodexTabName>[static_cast<std::size_t>(Tab)]); }

bool CodexContent::PendingReward() const { return std::ranges::any_of(TabDefs, &CodexTabDef::PendingReward); }
const CodexChainDef* CodexContent::GetChainDefByFirstItemId(int id) const {
    for (const auto& tab : TabDefs)
        for (const auto& chain : tab.ChainDefs)
            if (!chain.ItemDefs.empty() && chain.ItemDefs.front().Piece == id) return &chain;
    return nullptr;
}

CodexContent CodexContent::Build(const CodexDataManager& codex) {
    static int last_id = 0;
    CodexContent content{++last_id, {}};
    const auto add = [&](CodexTabDef& tab, const std::string& key, const std::vector<int>& pieces) {
        if (tab.Tab == CodexTabName::Event && !codex.IsAnyPieceUnlockedInChain(pieces)) return;
        auto& chain =
            tab.ChainDefs.emplace_back(LocalizationService::Get(key, key), GetCodexItemsForChain(codex, pieces));
        chain.IsHero = tab.Tab == CodexTabName::Characters;
        // If a gift contains nothing, show the piece without a gift.
        for (auto& item : chain.ItemDefs)
            if (item.State == CodexItemState::PendingReward &&
                (item.PendingReward.empty() || item.PendingReward.front().Amount < 1))
                item.State = CodexItemState::Unlocked;
        tab.PendingReward |= HasUnclaimedGift(codex, chain);
    };
    for (int i = 0; i <= static_cast<int>(CodexTabName::Event); ++i) {
        auto& tab = content.TabDefs.emplace_back(static_cast<CodexTabName>(i));
        if (tab.Tab == CodexTabName::Characters)
            add(tab, "window.codex.toggle.characters",
                PieceType::GetIdsByFilter(PieceTypeFilter::Character, PieceTypeFilter::Ignore));
        for (const auto& [key, first] : RowsOf(tab.Tab))
            add(tab, "window.codex.branch." + key, codex.Chains().GetChain(first));
    }
    return content;
}
