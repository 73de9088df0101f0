#include "quests/islander_bundles.h"
#include <gmock/gmock.h>
#include "board/piece_type.h"
#include "pieces/pieces_data_manager.h"
#include "profile/fresh_profile.h"
#include "progress/characters.h"
#include "progress/codex.h"

// The bundles of islanders who are awake come first, the latest one at the front. Those of the next islanders to wake
// follow.
TEST(IslanderBundles, BelongToIslandersWhoAreAwakeOrWakeNext) {
    using namespace PieceType;
    using testing::ElementsAre;
    PieceType::Init();
    const auto profile = DefaultProfileBuilder::Create();
    const auto hub = New<GameDataManager>();
    GameDataService::SetManager(hub);
    hub->Profile = profile;
    hub->Add<PiecesDataManager>();
    auto* codex = hub->Add<CodexDataManager>();
    hub->Add<CharactersDataManager>();
    const std::string hostess = "graphics_character_sleepingbeauty", captain = "graphics_character_pussinboots";
    EXPECT_THAT(IslanderBundles::Blocking(), ElementsAre(hostess, captain));
    codex->OnPieceBuilded(NPC_B);
    const auto next = IslanderBundles::Next();
    EXPECT_EQ(next.size(), 4U);
    EXPECT_THAT(IslanderBundles::Blocking(), ElementsAre(captain, hostess, next[2]));
}
