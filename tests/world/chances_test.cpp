#include "world/treasures/chances.h"
#include <gmock/gmock.h>
#include "core/localization.h"
#include "fields/test_field.h"
#include "progress/characters.h"
#include "progress/codex.h"
#include "progress/levels.h"

namespace {
using enum PieceType::Id;
using testing::ElementsAre;

std::vector<std::string> Labels(const LootBoxModel& model) {
    std::vector<std::string> labels;
    for (const auto& slot : model.Slots) labels.push_back(slot.Label);
    return labels;
}
std::vector<float> Percents(const LootBoxModel::Slot& slot) {
    std::vector<float> percents;
    for (const auto& piece : slot.Pieces) percents.push_back(piece.Percent);
    return percents;
}

TEST(Chances, MatchTheChestTables) {
    LocalizationService::SetManager(New<LocalizationManager>(std::vector<std::string>{"English"}));
    ASSERT_TRUE(LocalizationService::Current()->SwitchLocalization("English"));
    const TestFieldData data(DefaultProfileBuilder::Create());
    auto& hub = *GameDataService::Current();
    hub.Add<CodexDataManager>();
    hub.Add<CharactersDataManager>();
    hub.Add<LevelsDataManager>();

    const auto chest = ChancesOf(CH2_A);
    EXPECT_THAT(Labels(chest), ElementsAre("Gingerbread: 6")) << "what may be missing is not promised";
    EXPECT_THAT(Percents(chest.Slots[0]), ElementsAre(50, 35, 15));
    EXPECT_EQ(chest.Slots[0].Pieces[0].Piece, A2);
    EXPECT_TRUE(ChancesOf(A1).Slots.empty()) << "no chest";

    GameData<CodexDataManager>()->OnPieceBuilded(A1);
    const auto parcel = ChancesOf(CH_Free);
    EXPECT_THAT(Labels(parcel), ElementsAre("Something new: 1", "Odds and ends: 4", "Seeds: 2"));
    ASSERT_EQ(parcel.Slots[0].Pieces.size(), 1U);
    EXPECT_EQ(parcel.Slots[0].Pieces[0].Piece, A2);

    const auto casket = ChancesOf(CH_NPC), two = ChancesOf("Both", {CH_NPC, CH_NPC});
    EXPECT_THAT(Labels(casket), ElementsAre("Parts of portraits: 6"));
    EXPECT_THAT(Labels(two), ElementsAre("Parts of portraits: 12"));
    EXPECT_EQ(Percents(casket.Slots[0]), Percents(two.Slots[0]));

    const auto island = ChancesOf("Rose Isle", {CH2_C, CH_NPC, CH2_C, CH3_D});
    EXPECT_THAT(Labels(island), ElementsAre("Roses: 12", "Toadstools: 6", "Parts of portraits: 6 - 9"));
    EXPECT_EQ(Percents(island.Slots[0]), Percents(ChancesOf(CH2_C).Slots[0]));

    EXPECT_THAT(Labels(ChancesOf(CH1_TR)), ElementsAre("Odds and ends: 6"));
    const auto treasure = ChancesOf("Treasure", {CH1_TR, CH1_TR, SK1_PR});
    ASSERT_EQ(treasure.Slots.size(), 2U);
    EXPECT_EQ(treasure.Slots[0].Kind, "Other");
    EXPECT_EQ(treasure.Slots[1].Kind, "Production");
    EXPECT_EQ(treasure.Message, "What may hide in <sprite name=CH1_TR>, <sprite name=CH1_TR>, <sprite name=SK1_PR>");
}
}  // namespace
