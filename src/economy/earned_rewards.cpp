#include "economy/earned_rewards.h"

namespace {
constexpr double kApart = 0.5;  // In seconds, between the starts of two rewards that were granted together.
}

void Flight::Land(int amount) {
    amount = std::min(amount, left_);
    if (amount <= 0) return;
    left_ -= amount;
    if (purse_) purse_->Arrive(reward_.Currency, amount);
}

void EarnedRewards::Show(const std::function<void(std::shared_ptr<Flight>, int)>& show, Later<> done) {
    const std::shared_ptr<void> all_landed(nullptr, [done = std::move(done)](void*) { done(); });
    int index = 0;
    for (auto& reward : std::exchange(unshown_, {})) {
        const auto flight = std::make_shared<Flight>(PurseService::Current(), std::move(reward), all_landed);
        if (show) show(flight, index++);
    }
}
void EarnedRewards::Fly(Vec2 screen, Later<> done) {
    const auto flights = FlightsService::Current();
    Show(
        [&](auto flight, int i) {
            if (flights) flights->Fly(screen, flight, kApart * i);
        },
        std::move(done));
}
void EarnedRewards::Rise(BoardPosition cell, double delay, Later<> done) {
    const auto flights = FlightsService::Current();
    Show(
        [&](auto flight, int i) {
            if (flights) flights->Rise(cell, flight, delay + kApart * i);
        },
        std::move(done));
}
