// A crop retires when the story has asked the player to give it up, and her level brings no more seeds of it. What is
// left of it turns into other things.
#pragma once

bool IsCropRetired(int piece);  // any piece of its chain
