// Plays the short tunes of art/sounds.json on the system's sound font and writes them as Ogg files.
//
// A sound has voices by instrument. A voice is a row of steps: "C5" a note, "C5+E5" a chord, "." silence, "_" holds
// what sounds, "...." and "____" do so for four steps; "@70" sets how hard all that follow are struck, "|" is only for
// the eye. "step" is a step's length in seconds. All are equally loud to the ear, times "volume". A sound that loops
// starts in the echo of its own end.
#pragma once
#include <string>

void WriteSounds(const std::string& art, const std::string& resources);
