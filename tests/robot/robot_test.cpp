// The robot plays a small island of its own making. `./test --soak MINUTES [--seed N]` lets it go on with one game
// after another; a failure names the seed of its game.
#include "robot/robot.h"
#include <gtest/gtest.h>
#include <chrono>
#include <cstdlib>
#include <random>
#include "robot/test_board.h"

namespace {
using enum PieceType::Id;

int Setting(const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text && *text ? std::atoi(text) : otherwise;
}

PieceBuilders Builders() {
    PieceBuilders builders{{Empty, std::make_shared<EmptyPieceBuilder>()}};
    const auto simple = std::make_shared<SimplePieceBuilder>();
    for (int type = A1; type < C9; ++type) builders[type] = simple;
    builders[OB1_A] = builders[LockedEmpty] = std::make_shared<GenericPieceBuilder>();
    return builders;
}

void PlayGame(int seed, int moves) {
    SCOPED_TRACE(fmt::format("seed {}", seed));
    Random random(seed);
    Random::Shared() = Random(seed);
    TestBoard test(Builders());
    const int width = random.Between(3, 14), height = random.Between(3, 14), fill = random.Between(10, 100);
    test.Water(10, 10, width, height);
    for (const auto& p : BoardPosition::GetRect({10, 10, 1}, width, height)) {
        constexpr int kinds[] = {A1, A1, A1, A2, B1, B1, B2, C1, OB1_A};
        if (random.Below(100) < fill) test.Put(kinds[random.Below(std::size(kinds))], p.X, p.Y);
    }
    test.Open();
    const auto robot = New<Robot>(*test.board, *test.hand, seed);
    for (int move = 1; move <= moves; ++move)
        if (const auto wrong = robot->Play(); !wrong.empty()) {
            ADD_FAILURE() << "move " << move << ": " << wrong;
            return;
        }
}

TEST(Robot, PlaysWithoutHarmToTheBoard) {
    const int minutes = Setting("SOAK_MINUTES", 0);
    int seed = Setting("SOAK_SEED", minutes > 0 ? std::random_device()() % 1000000 : 1);
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(minutes);
    for (int games = 0; !testing::Test::HasFailure() && (games < 8 || std::chrono::steady_clock::now() < end); ++games)
        PlayGame(seed++, 500);
}
}  // namespace
