// Conditions for tutorial steps. Most check the present state of the game; some count changes since they were created.
#pragma once
#include "core/board_position.h"
#include "quests/quest_state.h"
#include "tutorial/step.h"

TutorialCondition Never();
bool IsOnMainIsland();  // True on the main island, false on the island of an event.
TutorialCondition LevelAtLeast(int atLeast);
TutorialCondition QuestAtLeast(std::string id, QuestState atLeast);  // Also true if the quest is finished.
// Like QuestAtLeast(), but for the first active quest whose first task is of this kind, such as
// "TaskConvertProductEntity". False if there is none, also after such a quest is finished.
TutorialCondition QuestOfKindAtLeast(std::string taskKind, QuestState atLeast);
TutorialCondition StepDone(int id);
TutorialCondition StepStarted(int id);
TutorialCondition FogOpen(std::string uid);

// The next three count only pieces that the player can reach.
TutorialCondition PieceCountIs(int type, int count);
TutorialCondition MorePiecesThan(int type, int count);
TutorialCondition AnyPieceOf(std::vector<int> types);
// True if one of these cells holds a piece of this type. `all`: true only if every cell does.
TutorialCondition PieceIn(int type, Cells cells, bool all = false);
// True if the number of pieces of this type has grown by `amount` since its lowest value. Negative `amount`: true if
// the number has dropped by this much since its highest value.
TutorialCondition PiecesChangedBy(int type, int amount);
TutorialCondition AirShipCarries(int type);
// True if a site of type `site` is being built now, or if the player has found `piece` before.
TutorialCondition BuiltOrKnown(int site, int piece);

// True if the player's balance at the creation of this condition, plus everything received since then, reaches
// `amount`. Spending doesn't reduce the sum. Negative `amount`: true if the player has spent this much since then.
TutorialCondition CurrencyReaches(std::vector<std::string> currencies, int amount);
