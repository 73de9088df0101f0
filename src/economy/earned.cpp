#include "economy/earned.h"

namespace {
constexpr double kApart = 0.5;  // seconds between the rewards of one list
}

void Flight::Land(int amount) {
    amount = std::min(amount, left_);
    if (amount <= 0) return;
    left_ -= amount;
    if (purse_) purse_->Arrive(reward_.Currency, amount);
}

void Earned::Show(const std::function<void(std::shared_ptr<Flight>, int)>& show, Later<> done) {
    const std::shared_ptr<void> all_landed(nullptr, [done = std::move(done)](void*) { done(); });
    int index = 0;
    for (auto& reward : std::exchange(flying_, {})) {
        const auto flight = std::make_shared<Flight>(PurseService::Current(), std::move(reward), all_landed);
        if (show) show(flight, index++);
    }
}
void Earned::Fly(Vec2 screen, Later<> done) {
    const auto flights = FlightsService::Current();
    Show(
        [&](auto flight, int i) {
            if (flights) flights->Fly(screen, flight, kApart * i);
        },
        std::move(done));
}
void Earned::Rise(BoardPosition cell, double delay, Later<> done) {
    const auto flights = FlightsService::Current();
    Show(
        [&](auto flight, int i) {
            if (flights) flights->Rise(cell, flight, delay + kApart * i);
        },
        std::move(done));
}
