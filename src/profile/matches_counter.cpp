#include "profile/matches_counter.h"
#include <cmath>
#include "engine/system/plain_text.h"

void MatchesCounter::AddMatch(int piecesMerged) {
    const bool five = piecesMerged % 5 == 0;
    ++TotalMatchesCount;
    // Saves contain this number, so keep its single precision and this rounding.
    Effectiveness = std::nearbyintf((0.9F * Effectiveness + 0.1F * (five ? 1.0F : 0.0F)) * 1000) / 1000;
    OnMatchAdded(five);
}
std::string MatchesCounter::Serialize() const {
    return std::to_string(TotalMatchesCount) + ";" + FloatText(Effectiveness);
}
bool MatchesCounter::Deserialize(std::string_view text) {
    const auto parts = Split(text, ';', Empty::Drop);
    const auto total = parts.size() < 2 ? std::nullopt : ReadInt(parts[0]);
    const auto effectiveness = parts.size() < 2 ? std::nullopt : ReadFloat(parts[1]);
    if (!total || !effectiveness) return false;
    TotalMatchesCount = *total;
    Effectiveness = *effectiveness;
    return true;
}
