// A crop, such as strawberries, is retired when a quest has asked the player to give it up and the player's level gives
// no more seeds of it. What is left of the crop is then replaced by other pieces.
#pragma once

bool IsCropRetired(int piece);  // `piece`: any piece of the crop's chain.
