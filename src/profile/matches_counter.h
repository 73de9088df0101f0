// How many merges the player made, and how well: hints and offers look at it. The profile keeps it.
#pragma once
#include <string>
#include "core/service.h"
#include "engine/base/signal.h"

class MatchesCounter : public Object {
public:
    int TotalMatchesCount = 0;
    float Effectiveness = 0;    // 0 to 1: how often fives were merged lately
    Signal<bool> OnMatchAdded;  // was it a multiple of five?

    void AddMatch(int piecesMerged);
    std::string Serialize() const;  // "12;0.75"
    bool Deserialize(std::string_view text);
};
class MatchesCounterService : public QvService<MatchesCounter> {};  // of the current profile
