// Plays a test as a series of games with different seeds. Every second game simulates a slow device.
//
// A normal test run plays a few games. `./test --soak MINUTES [--seed N]` plays until the time is over or a game has
// failed, and prints the progress once per minute. In this mode, each game runs in its own process, so that its seed is
// enough to repeat it.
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
    // `games`: their name in the output. `in_test`: number of games in a normal test run.
    Soak(std::string games, int in_test) : games_(std::move(games)), games_in_test_(alone_ ? 1 : in_test) {}
    ~Soak() { SlowDevice::End(); }

    bool IsLong() const { return minutes_ > 0; }
    int Seed() const { return first_ + played_ - 1; }  // The seed of the current game.
    // Begins the next game. Returns false after the last one, or if a game has failed.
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
        if (over || passed >= printed_minutes_ + 1) {
            printed_minutes_ = static_cast<int>(passed);
            std::printf("%3d of %d minutes: %d %s played, the last one with seed %d\n", printed_minutes_, minutes_,
                        played_, games_.c_str(), Seed());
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
    const bool alone_ = Setting("SOAK_ALONE", 0) != 0;  // True in a process that plays a single game.
    const int games_in_test_;
    const int first_ = Setting("SOAK_SEED", IsLong() ? static_cast<int>(std::random_device()() % 1'000'000) : 1);
    const Clock::time_point start_ = Clock::now();
    int played_ = 0, printed_minutes_ = 0;
    std::optional<testing::ScopedTrace> game_;
};
