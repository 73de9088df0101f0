#include "old_saves/migration_utils.h"
#include <algorithm>
#include "engine/base/holds.h"
#include "fields/field_def.h"
#include "profile/air_ships.h"
#include "progress/codex_save.h"
#include "quests/packed_id.h"
#include "quests/quest_save.h"
#include "trade/market_save.h"

namespace {
using MigrationUtils::IdMap;

int NewId(const IdMap& ids, int id) {
    const auto found = ids.find(id);
    return found == ids.end() ? id : found->second;
}

void Replace(OrderedMap<int, int>& counts, const IdMap& ids) {
    OrderedMap<int, int> replaced;
    for (const auto& [id, count] : counts) {
        int& there = replaced[NewId(ids, id)];
        there = static_cast<int>(std::clamp<std::int64_t>(std::int64_t{there} + count, INT32_MIN, INT32_MAX));
    }
    counts = std::move(replaced);
}

void AddOnce(std::vector<int>& to, int id) {
    if (!Holds(to, id)) to.push_back(id);
}
// Replaces ids in the Book of Things, but only in chains whose first piece has a new id. Joins chains that get the same
// first piece.
void Replace(CodexStates& chains, const IdMap& ids) {
    CodexStates replaced;
    for (auto& [first, chain] : chains) {
        if (ids.contains(first))
            for (auto* list : {&chain.Unlocked, &chain.PendingReward}) {
                const auto old = std::exchange(*list, {});
                for (const int id : old) AddOnce(*list, NewId(ids, id));
            }
        MigrationUtils::Join(replaced[NewId(ids, first)], chain);
    }
    chains = std::move(replaced);
}

// Returns the last active quest with this id, or rend().
auto FindActive(const QuestSaveComponent& quests, const std::string& id) {
    return std::ranges::find_if(quests.ActiveQuests.rbegin(), quests.ActiveQuests.rend(),
                                [&](auto& quest) { return !quest.Data.empty() && PackedId(quest.Data.front()) == id; });
}
}  // namespace

void MigrationUtils::Join(CodexChainState& to, const CodexChainState& other) {
    for (const int id : other.Unlocked) AddOnce(to.Unlocked, id);
    for (const int id : other.PendingReward) AddOnce(to.PendingReward, id);
}

void MigrationUtils::ReplacePieceIdFromTo(UserProfile& profile, const IdMap& ids, bool ignoreCodex) {
    if (const auto board = profile.Field()->GetComponent<FieldDefComponent>()) {
        if (board->Pieces)
            for (auto& item : *board->Pieces) item.Id = NewId(ids, item.Id);
        board->Rewards.Change([&](auto& rewards) {
            for (auto& item : rewards) Replace(item.Reward, ids);
        });
    }
    if (const auto codex = profile.GetComponent<CodexSaveComponent>(); codex && !ignoreCodex) Replace(codex->Data, ids);
    if (const auto market = profile.GetComponent<MarketSaveComponent>())
        for (auto& slot : market->Slots) slot.Piece = NewId(ids, slot.Piece);
}

void MigrationUtils::ReplaceIdsWithAirShips(UserProfile& profile, const IdMap& ids) {
    ReplacePieceIdFromTo(profile, ids);
    if (const auto ships = profile.Field()->GetComponent<AirShipSaveComponent>())
        for (auto& ship : ships->Items) Replace(ship.Payload, ids);
}

void MigrationUtils::RemovePieces(UserProfile& profile, const std::vector<int>& ids) {
    const auto gone = [&](int id) { return Holds(ids, id); };
    if (const auto board = profile.Field()->GetComponent<FieldDefComponent>()) {
        if (board->Pieces) std::erase_if(*board->Pieces, [&](auto& item) { return gone(item.Id); });
        board->Rewards.Change([&](auto& rewards) {
            for (auto& item : rewards)
                for (const int id : ids) item.Reward.erase(id);
            std::erase_if(rewards, [](auto& item) { return item.Reward.empty(); });
        });
    }
    if (const auto codex = profile.GetComponent<CodexSaveComponent>()) {
        CodexStates left;
        codex->State = CodexState::Normal;
        for (auto& [first, chain] : codex->Data) {
            std::erase_if(chain.Unlocked, gone);
            std::erase_if(chain.PendingReward, gone);
            if (chain.Unlocked.empty()) continue;
            if (!chain.PendingReward.empty()) codex->State = CodexState::PendingReward;
            left.emplace(first, std::move(chain));
        }
        codex->Data = std::move(left);
    }
    if (const auto market = profile.GetComponent<MarketSaveComponent>())
        std::erase_if(market->Slots, [&](auto& slot) { return gone(slot.Piece); });
}

void MigrationUtils::ResetLife(UserProfile& profile, const std::vector<int>& ids) {
    const auto board = profile.Field()->GetComponent<FieldDefComponent>();
    if (!board || !board->Pieces) return;
    for (const int id : ids) {
        const auto piece = std::ranges::find(*board->Pieces, id, &PieceSaveItem::Id);
        if (piece == board->Pieces->end()) continue;
        const auto forget = [&](auto& items) {
            for (const auto& cell : piece->Positions)
                if (const auto there = std::ranges::find(items, cell, [](auto& item) { return item.Position; });
                    there != items.end())
                    items.erase(there);
        };
        board->Rewards.Change(forget);
        board->Lives.Change(forget);
    }
}

bool MigrationUtils::IsActive(const QuestSaveComponent& quests, const std::string& id) {
    return FindActive(quests, id) != quests.ActiveQuests.rend();
}
bool MigrationUtils::IsFinished(const QuestSaveComponent& quests, const std::string& id) {
    return Holds(quests.FinishedQuests, id);
}
void MigrationUtils::RemoveStoryQuests(QuestSaveComponent& quests, const QuestIds& ids) {
    for (const auto& id : ids)
        if (const auto done = std::ranges::find(quests.FinishedQuests, id); done != quests.FinishedQuests.end())
            quests.FinishedQuests.erase(done);
        else if (const auto active = FindActive(quests, id); active != quests.ActiveQuests.rend())
            quests.ActiveQuests.erase(std::next(active).base());
}
void MigrationUtils::FinishStoryQuests(QuestSaveComponent& quests, const QuestIds& ids) {
    RemoveStoryQuests(quests, ids);
    quests.FinishedQuests.insert(quests.FinishedQuests.end(), ids.begin(), ids.end());
}
