// Shared functions of the migration steps that change a loaded profile (profile_steps.cpp). They change the player's
// data and the current island, but no other islands. Parts that the profile lacks are skipped.
#pragma once
#include <string>
#include <vector>
#include "engine/base/ordered_map.h"

class UserProfile;
struct CodexChainState;
struct QuestSaveComponent;

namespace MigrationUtils {
// Old piece types and their new ones. Each saved id is replaced only once: with 1 -> 2 and 2 -> 3, a 1 becomes 2.
using IdMap = OrderedMap<int, int>;

void ReplacePieceIdFromTo(UserProfile& profile, const IdMap& ids, bool ignoreCodex = false);
void ReplaceIdsWithAirShips(UserProfile& profile, const IdMap& ids);  // Also replaces ids in the cargo of air ships.
void RemovePieces(UserProfile& profile, const std::vector<int>& ids);
void Join(CodexChainState& to, const CodexChainState& other);
// Deletes the progress, timers and waiting rewards of all pieces of these types.
void ResetLife(UserProfile& profile, const std::vector<int>& ids);

using QuestIds = std::vector<std::string>;
bool IsActive(const QuestSaveComponent& quests, const std::string& id);
bool IsFinished(const QuestSaveComponent& quests, const std::string& id);
// Removes each quest from the finished ones or, if not finished, from the active ones.
void RemoveStoryQuests(QuestSaveComponent& quests, const QuestIds& ids);
void FinishStoryQuests(QuestSaveComponent& quests, const QuestIds& ids);
}  // namespace MigrationUtils
