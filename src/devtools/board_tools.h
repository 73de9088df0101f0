// What tools do to the board, the player's level and her quests: through what the game has for that, so that it is
// saved, shown and reported as if she had done it.
#pragma once

void BringPieces(int piece, int count);  // around the middle of the screen, as far as there is room
void CollectIngredients();               // all that she reaches
void RemoveTrash();                      // all loose pieces that she reaches
void AutoMerge(int amount);              // the lowest pieces of which there are so many, wherever they lie
void CompleteFirstQuest();
void AddExperience();  // to one short of the next level
void SpawnFireflies();
void SpawnAirShip();
void ViewAd();
void ShowAllQuests();  // in their windows, one after the other
void ResetIslands();   // those of events: fresh, and nothing was won there
