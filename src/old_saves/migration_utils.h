// What steps often do to a profile that was read. "Its island" is the one that is current. Records that a profile lacks
// are passed over.
#pragma once
#include <string>
#include <vector>
#include "engine/base/ordered_map.h"

class UserProfile;
struct CodexChainState;
struct QuestSaveComponent;

namespace MigrationUtils {
using IdMap = OrderedMap<int, int>;  // of piece types, from old to new; each saved id is looked up once

void ReplacePieceIdFromTo(UserProfile& profile, const IdMap& ids, bool ignoreCodex = false);
void ReplaceIdsWithAirShips(UserProfile& profile, const IdMap& ids);  // and of the cargo that waits
void RemovePieces(UserProfile& profile, const std::vector<int>& ids);
void Join(CodexChainState& to, const CodexChainState& other);
void ResetLife(UserProfile& profile, const std::vector<int>& ids);  // pieces of these types begin their work afresh

using QuestIds = std::vector<std::string>;
bool IsActive(const QuestSaveComponent& quests, const std::string& id);
bool IsFinished(const QuestSaveComponent& quests, const std::string& id);
void RemoveStoryQuests(QuestSaveComponent& quests, const QuestIds& ids);  // out of the finished ones, or the active
void FinishStoryQuests(QuestSaveComponent& quests, const QuestIds& ids);
}  // namespace MigrationUtils
