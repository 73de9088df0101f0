// Saves as the documents that were stored, and what steps often do to them. Records stand there as texts: numbers with
// separators between them.
#pragma once
#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>
#include "engine/base/json_fwd.h"

namespace RawMigrationUtils {
// Where a record is kept: of the player, and of an island. None when it is missing or null.
Json* OfPlayer(Json& save, std::string_view component);
Json* OfPlayer(Json& save, std::string_view component, std::string_view member);
Json* OfField(Json& save, std::string_view field, std::string_view component);
Json* OfField(Json& save, std::string_view field, std::string_view component, std::string_view member);
Json* OfMainField(Json& save, std::string_view component, std::string_view member);

// Parts of a text. A part that is missing or no number throws.
std::vector<std::string> Parts(std::string_view text, char at);  // without empty ones
std::string Joined(const std::vector<std::string>& parts, std::string_view between);
int Number(std::string_view text);
std::int64_t Long(std::string_view text);

// Calls `keep` for each text of a list, which may change it; those for which it answers false go.
void EditTexts(Json* list, const std::function<bool(std::string&)>& keep);

bool IsPieceUnlockedForField(Json& save, int pieceId);  // built on the main field
void AddPieceUnlockedForField(Json& save, int pieceId);
void AddPieceUnlockedForCodex(Json& save, int firstPieceId, int pieceId);  // and for the field
void RemovePieceUnlockedForCodex(Json& save, int firstPieceId, int pieceId);

std::vector<std::string> GetClearedFogsList(Json& save);
void RemoveActiveQuest(Json& save, const std::set<std::string>& ids);
std::string QuestId(const Json& quest);  // of a list of quests, as they stood until 3028

std::vector<int> GetTutorialsList(Json& save, bool isStarted);  // or the completed ones
void SetTutorialsList(Json& save, bool isStarted, const std::vector<int>& steps);
void CompleteTutorialStep(Json& save, int step);
void ClearProgress(Json& save);  // the player begins a new game

int GetCurrency(Json& save, int id);
void AddCurrency(Json& save, int id, std::int64_t amount);
std::string GetAbTestCohort(Json& save, std::string_view test);  // "" for whoever takes no part
void RemoveCloneBalloons(Json& save, const std::set<int>& pieces);
}  // namespace RawMigrationUtils
