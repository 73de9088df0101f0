// Counts the player's merges, and how often they merge five pieces. Used by hints and offers. Saved in the profile.
#pragma once
#include <string>
#include "core/service.h"
#include "engine/base/signal.h"

class MatchesCounter : public Object {
public:
    int TotalMatchesCount = 0;
    float Effectiveness = 0;    // 0 to 1: how many of the latest merges used a multiple of five pieces.
    Signal<bool> OnMatchAdded;  // Raised after each merge. True if it used a multiple of five pieces.

    void AddMatch(int piecesMerged);
    std::string Serialize() const;  // For example "12;0.75".
    bool Deserialize(std::string_view text);
};
class MatchesCounterService : public QvService<MatchesCounter> {};  // The counter of the current profile.
