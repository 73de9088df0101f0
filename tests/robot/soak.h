// How long a robot plays: a few games in a usual test; under `./test --soak MINUTES [--seed N]` one game after the
// other until the time is over or one fails, each in a process of its own, so that its seed alone plays it again. Then
// it says every minute how far it is. Every second game runs on a slow device.
//
//     for (Soak lives("lives", 1); lives.Next();) Live(lives.Seed());
#pragma once
#include <gtest/gtest.h>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <random>
#include <string>
#include "robot/slow_device.h"

inline int Setting(const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text && *text ? std::atoi(text) : otherwise;
}

class Soak {
public:
    Soak(std::string games, int in_test) : games_(std::move(games)), games_in_test_(alone_ ? 1 : in_test) {}
    ~Soak() { SlowDevice::End(); }

    bool IsLong() const { return minutes_ > 0; }
    int Seed() const { return first_ + played_ - 1; }  // of the game that Next has begun
    bool Next() {
        game_.reset();
        SlowDevice::End();
        if (IsLong() && !alone_) {
            while (PlayOne()) {}
            return false;
        }
        if (testing::Test::HasFailure() || played_ >= games_in_test_) return false;
        ++played_;
        game_.emplace(__FILE__, __LINE__, "seed " + std::to_string(Seed()));
        if (Seed() % 2 == 0) SlowDevice::Begin(Seed());
        return true;
    }

private:
    using Clock = std::chrono::steady_clock;
    bool PlayOne() {
        const double passed = std::chrono::duration<double, std::ratio<60>>(Clock::now() - start_).count();
        const bool over = testing::Test::HasFailure() || passed >= minutes_;
        if (over || passed >= told_ + 1) {
            told_ = static_cast<int>(passed);
            std::printf("%3d of %d minutes: %d %s, the last with seed %d\n", told_, minutes_, played_, games_.c_str(),
                        Seed());
            std::fflush(stdout);
        }
        if (over) return false;
        ++played_;
        const auto& test = *testing::UnitTest::GetInstance()->current_test_info();
        const auto game = "SOAK_ALONE=1 SOAK_SEED=" + std::to_string(Seed()) + " '" +
                          std::filesystem::read_symlink("/proc/self/exe").string() +
                          "' --gtest_brief=1 --gtest_filter=" + test.test_suite_name() + "." + test.name();
        EXPECT_EQ(std::system(game.c_str()), 0) << "seed " << Seed();
        return true;
    }

    const std::string games_;
    const int minutes_ = Setting("SOAK_MINUTES", 0);
    const bool alone_ = Setting("SOAK_ALONE", 0) != 0;  // one game, of those that another process lets play
    const int games_in_test_;
    const int first_ = Setting("SOAK_SEED", IsLong() ? static_cast<int>(std::random_device()() % 1'000'000) : 1);
    const Clock::time_point start_ = Clock::now();
    int played_ = 0, told_ = 0;
    std::optional<testing::ScopedTrace> game_;
};
