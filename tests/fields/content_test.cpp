// Checks the data of every island for what the code relies on without checking it.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <set>
#include "fields/test_field.h"

namespace {
std::shared_ptr<UserProfile> Playing(std::string_view field) {
    auto profile = DefaultProfileBuilder::Create();
    profile->ToggleField(field);
    return profile;
}
bool IsKnown(const std::string& piece) { return PieceType::Parse(piece) > PieceType::Generic; }

struct EveryIsland : testing::TestWithParam<std::string_view> {};
INSTANTIATE_TEST_SUITE_P(Content, EveryIsland, testing::ValuesIn(GameFieldNames::All),
                         [](auto& info) { return std::string(info.param); });

TEST_P(EveryIsland, HasConsistentData) {
    const TestField game(Playing(GetParam()));
    const auto field = GameData<FieldDataManager>();
    const auto fogs = GameData<FogsDataManager>();
    ASSERT_TRUE(field->IsLoaded() && fogs->IsLoaded());
    EXPECT_EQ(field->Settings().Name, GetParam());
    EXPECT_EQ(field->LayoutW(), game.Logic().Width());
    EXPECT_EQ(field->LayoutH(), game.Logic().Height());

    EXPECT_FALSE(field->BoardPieces().empty());
    for (const auto& [type, cells] : field->BoardPieces())
        for (const auto& cell : cells) EXPECT_EQ(game.TypeAt(cell.X, cell.Y), type) << cell.ToString();

    // Of the cells without fog or mist, the player can reach exactly those of the start area.
    const auto& reached = game.board->AreaAccessController()->AvailiablePositions();
    std::size_t open = 0;
    for (const auto& cell : reached.List()) open += !CoveredCells(40, 40).Has(cell);
    for (const auto& cell : field->Settings().StartArea) EXPECT_TRUE(reached.Has(cell)) << cell.ToString();
    EXPECT_EQ(open, field->Settings().StartArea.size());
    EXPECT_GT(open, 0u);

    std::set<std::string> names;
    std::set<std::pair<int, int>> fogged;
    for (const auto& fog : fogs->Fogs()) {
        SCOPED_TRACE(fog->Uid);
        EXPECT_TRUE(names.insert(fog->Uid).second);
        EXPECT_THAT(fog->Positions, testing::Contains(fog->GetCenter()));
        EXPECT_TRUE(fog->Piece.empty() || IsKnown(fog->Piece));
        for (const auto& cell : fog->Positions) EXPECT_TRUE(fogged.emplace(cell.X, cell.Y).second) << cell.ToString();
        for (const auto& [piece, cells] : fog->Pieces) {
            EXPECT_TRUE(IsKnown(piece)) << piece;
            EXPECT_THAT(fog->Positions, testing::IsSupersetOf(cells));
        }
    }
    EXPECT_EQ(fogs->VisibleFogPositions().size(), fogs->Fogs().size()) << "two have one centre";
    for (const auto& mist : GameData<MistsDataManager>()->Mists()) {
        EXPECT_GT(mist.Price.Amount, 0) << mist.Uid;
        EXPECT_TRUE(mist.Piece.empty() || IsKnown(mist.Piece)) << mist.Piece;
    }

    const auto& camera = field->Settings();
    const auto start = game.board->BoardDef()->GetSectorCenterWorldPosition(camera.CameraStartPositionByX,
                                                                            camera.CameraStartPositionByY);
    EXPECT_TRUE(start.x > camera.CameraClampX && start.x < camera.CameraClampX + camera.CameraClampWidth) << start.x;
    EXPECT_TRUE(start.y > camera.CameraClampY && start.y < camera.CameraClampY + camera.CameraClampHeight) << start.y;
}
}  // namespace
