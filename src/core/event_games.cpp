#include "core/event_games.h"
#include <cmath>

int EventRules::Sooner(int seconds, float part) {
    if (part <= 0) return seconds;
    return static_cast<int>(std::nearbyint((1 - part) * static_cast<float>(seconds))) / 5 * 5;
}
