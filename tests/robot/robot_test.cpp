// The robot (robot.h) plays on boards with random pieces. A failure names the seed that plays the same game again.
#include "robot/robot.h"
#include <gtest/gtest.h>
#include <fstream>
#include "robot/soak.h"
#include "support/test_board.h"

namespace {
using enum PieceType::Id;

// Fills the board with the water and scenery of the main island.
void MakeIsland(const TestBoard& test) {
    std::ifstream file("content/island.txt");
    std::string row;
    while (std::getline(file, row) && !row.starts_with("[tiles]")) {}
    auto& scenery = test.board->BoardDef()->Scenery = CellSet(40, 40);
    for (int y = 39; y >= 0 && std::getline(file, row); --y)
        for (int x = 0; x < 40; ++x) {
            const char tile = row.at(static_cast<std::size_t>(x));
            if (tile == ':') scenery.Add(test.At(x, y));
            if (tile == ':' || tile == '~') test.Put(Empty, x, y);
        }
}

// Every fourth game uses the whole island, the others a small rectangle. Returns the number of merges.
int PlayGame(int seed, int moves) {
    Random random(seed);
    Random::Shared() = Random(seed);
    TestBoard test;
    const int width = random.Between(3, 14), height = random.Between(3, 14), fill = random.Between(10, 100);
    if (seed % 4 == 0) MakeIsland(test);
    else test.Water(10, 10, width, height);
    for (const auto& p : BoardPosition::GetRect(test.At(0, 0), 40, 40)) {
        constexpr int kinds[] = {A1, A1, A1, A2, B1, B1, B2, C1, OB1_A};
        const auto& logic = test.Logic();
        if (!logic.IsEmpty(p) || random.Below(100) >= fill) continue;
        const bool room = logic.IsPointValid(p.TopRight()) && logic.IsEmpty(p.Up()) && logic.IsEmpty(p.Right()) &&
                          logic.IsEmpty(p.TopRight());
        test.Put(room && random.Below(15) == 0 ? int{AM} : kinds[random.Below(std::size(kinds))], p.X, p.Y);
    }
    test.Open();
    const auto robot = New<Robot>(*test.board, *test.hand, seed);
    for (int move = 1; move <= moves; ++move)
        if (const auto wrong = robot->Play(); !wrong.empty()) {
            ADD_FAILURE() << "move " << move << ": " << wrong;
            break;
        }
    return robot->Merges();
}

TEST(BoardSoak, TheBoardStaysConsistentDuringRandomMoves) {
    int merges = 0;
    Soak boards("boards", 8);
    while (boards.Next()) merges += PlayGame(boards.Seed(), 500);
    // A long run plays each game in a process of its own. A single board may be tiny, without merges.
    if (HasFailure() || boards.IsLong()) return;
    EXPECT_GT(merges, 100) << "the robot has merged too little";
}
}  // namespace
