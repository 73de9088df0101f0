// Plays the short tunes of art/sounds.json with the system's sound font, and writes them as Ogg files. Lists them in
// qv/audio.data, which tells the game the file of each sound.
//
// A sound has one voice for each instrument. A voice is a row of steps: "C5" is a note, "C5+E5" a chord, "." a rest,
// and "_" holds the last notes; "...." and "____" last four steps. "@70" sets how hard the following notes are struck.
// "|" has no effect. "step" is the length of a step in seconds. All sounds are made equally loud, and then multiplied
// by "volume". The start of a loop contains the echo of its end. "music" is true for music, which has a volume of its
// own in the player's settings.
#pragma once
#include <string>

void WriteSounds(const std::string& art, const std::string& resources);
