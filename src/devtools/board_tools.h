// Developer tools for the board, the player's level and quests. They use the game's own functions, so that changes are
// saved, shown and reported as if the player had made them.
#pragma once

void BringPieces(int piece, int count);  // Adds pieces near the screen centre, as many as fit.
void CollectIngredients();               // Taps all ingredients that the player can reach.
void RemoveTrash();                      // Removes reachable pieces, but keeps chests, seeds and other useful ones.
// Merges all groups of `amount` equal pieces, adjacent or not, on the lowest chain level that has such groups. Higher
// levels stay as they are.
void AutoMerge(int amount);
void CompleteFirstQuest();
void AddExperience();  // Adds experience until one point is missing for the next level.
void SpawnFireflies();
void SpawnAirShip();
void ViewAd();
void ShowAllQuests();  // Opens the window of each quest, one after another.
void ResetIslands();   // Resets all event islands and their events, then loads the home island.
