// The player's first visit to a new island, as far as her plans reach.
#include "robot/player.h"
#include <gtest/gtest.h>
#include <cstdlib>
#include "support/opened_game.h"

namespace {
TEST(Player, EnjoysHerFirstVisit) {
    Random::Shared() = Random(1);
    BeginGame(nullptr);
    RunUntilOpen(true);
    Player player(1);
    if (std::getenv("TALK")) player.OnAct = [](const std::string& what) { std::puts(what.c_str()); };
    const char* text = std::getenv("PLAYER_DAYS");
    const int visits = text ? 3 * std::atoi(text) : 1;
    std::puts(Player::Columns().c_str());
    for (int visit = 0; visit < visits && player.Stuck().empty(); ++visit) {
        if (visit > 0) player.Leave(visit % 3 == 0 ? 14 * 3600 : 5 * 3600);
        player.Play(600);
        std::puts(player.Standing().c_str());
    }
    EXPECT_EQ(player.Stuck(), "");
}
}  // namespace
