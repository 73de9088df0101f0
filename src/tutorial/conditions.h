// What steps wait for. Each answers a question about the game as it is now; those that count remember since when.
#pragma once
#include "core/board_position.h"
#include "quests/quest_state.h"
#include "tutorial/step.h"

TutorialCondition Never();
bool IsHome();  // no island of an event is played
TutorialCondition LevelIs(int atLeast);
TutorialCondition QuestIs(std::string id, QuestState atLeast);  // or finished
// The first open quest whose first task is of this kind, as tables name it.
TutorialCondition QuestOfKindIs(std::string taskKind, QuestState atLeast);
TutorialCondition StepDone(int id);
TutorialCondition StepStarted(int id);
TutorialCondition FogOpen(std::string uid);

// Pieces within the player's reach.
TutorialCondition PieceCountIs(int type, int count);
TutorialCondition MorePiecesThan(int type, int count);
TutorialCondition AnyPieceOf(std::vector<int> types);
// One of these cells holds such a piece; with `all` each of them does.
TutorialCondition PieceIn(int type, Cells cells, bool all = false);
// There are so many more than the last time that there were fewer; below 0: so many less.
TutorialCondition PiecesChangedBy(int type, int amount);
TutorialCondition AirShipCarries(int type);
TutorialCondition BuiltOrKnown(int site, int piece);  // somebody builds there, or the piece was found

// What the player has of these, with all that she got since the condition was made; below 0: what she has spent since.
TutorialCondition CurrencyReaches(std::vector<std::string> currencies, int amount);
