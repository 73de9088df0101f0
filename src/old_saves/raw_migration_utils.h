// Shared functions of the migration steps that change the stored JSON document (document_steps.cpp). Most records in
// old documents are text: numbers with separators between them.
#pragma once
#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>
#include "engine/base/json_fwd.h"

namespace RawMigrationUtils {
// Return a part of the save: the player's, any island's, or the main island's. Null if missing or JSON null.
Json* PlayerPart(Json& save, std::string_view component);
Json* PlayerPart(Json& save, std::string_view component, std::string_view member);
Json* IslandPart(Json& save, std::string_view field, std::string_view component);
Json* IslandPart(Json& save, std::string_view field, std::string_view component, std::string_view member);
Json* MainIslandPart(Json& save, std::string_view component, std::string_view member);

// For records that are text. Number and Long throw if `text` isn't a number.
std::vector<std::string> Parts(std::string_view text, char at);  // Splits at `at`. Drops empty parts.
std::string Joined(const std::vector<std::string>& parts, std::string_view between);
int Number(std::string_view text);
std::int64_t Long(std::string_view text);

// Calls `keep` for each text of the list. `keep` may change the text, or return false to remove it. Does nothing if
// `list` is null.
void EditTexts(Json* list, const std::function<bool(std::string&)>& keep);

bool IsPieceUnlockedForField(Json& save, int pieceId);  // True if the piece was ever on the main island.
void AddPieceUnlockedForField(Json& save, int pieceId);
// Adds the piece to the Book of Things and to the main island's list. If the book lacks the chain, the book gets the
// chain's first piece instead.
void AddPieceUnlockedForCodex(Json& save, int firstPieceId, int pieceId);
void RemovePieceUnlockedForCodex(Json& save, int firstPieceId, int pieceId);

std::vector<std::string> GetClearedFogsList(Json& save);
// Only for steps before version 3028, which packs the quests. `quest` is an entry of ActiveQuests.
void RemoveActiveQuest(Json& save, const std::set<std::string>& ids);
std::string QuestId(const Json& quest);

std::vector<int> GetTutorialsList(Json& save, bool isStarted);  // If `isStarted` is false: the completed lessons.
void SetTutorialsList(Json& save, bool isStarted, const std::vector<int>& steps);
void CompleteTutorialStep(Json& save, int step);
void ClearProgress(Json& save);  // Marks the save as unused: the player starts a new game.

int GetCurrency(Json& save, int id);
void AddCurrency(Json& save, int id, std::int64_t amount);
std::string GetAbTestCohort(Json& save, std::string_view test);  // "" if the player isn't in this test.
void RemoveCloneBalloons(Json& save, const std::set<int>& pieces);
}  // namespace RawMigrationUtils
