// Tests what happens when the player drops pieces on each other: Lay() fills a board, Drag() moves a piece by touch,
// and Count() and At() read the result.
#include "merge/merge_rule.h"
#include <gtest/gtest.h>
#include <sstream>
#include "board/board_events.h"
#include "board/empty_cells_finder.h"
#include "board/piece_flyer.h"
#include "core/event_games.h"
#include "core/game_data.h"
#include "economy/currency_helper.h"
#include "merge/modification_pieces_action.h"
#include "pieces/pieces_data_manager.h"
#include "support/full_purse.h"
#include "support/test_board.h"
#include "world/buildings/building.h"

namespace {
using enum PieceType::Id;

// A small board. In these tests, its lower left cell is 0,0; on the game's board, it is 10,10. Lay() takes one text per
// row, the upper row first; "." is a free cell.
class Merges : public testing::Test {
protected:
    void SetUp() override { board.emplace(); }
    void TearDown() override { board.reset(); }

    void Lay(const std::vector<std::string>& rows) {
        std::vector<std::vector<std::string>> words;
        for (const auto& row : rows) {
            std::istringstream line(row);
            words.emplace_back(std::istream_iterator<std::string>(line), std::istream_iterator<std::string>());
        }
        height = static_cast<int>(rows.size()), width = static_cast<int>(words[0].size());
        board->Water(10, 10, width, height);
        for (int r = 0; r < height; ++r)
            for (int x = 0; x < width; ++x)
                if (const auto& word = words[static_cast<std::size_t>(r)][static_cast<std::size_t>(x)]; word != ".")
                    board->Put(PieceType::Parse(word), 10 + x, 10 + height - 1 - r);
        board->Open();
        board->board->Events().On<WrongMerge>().Connect(
            Always{[this](const WrongMerge& event) { warned.push_back(event.HintNum); }});
    }
    void Drag(int from_x, int from_y, int to_x, int to_y) {
        board->hand->Drag(TestBoard::At(10 + from_x, 10 + from_y), TestBoard::At(10 + to_x, 10 + to_y));
        PlayerHand::Watch();
    }
    std::map<int, int> Count() const {  // The number of cells by piece type.
        std::map<int, int> count;
        for (int x = 0; x < width; ++x)
            for (int y = 0; y < height; ++y)
                if (const int type = board->TypeAt(10 + x, 10 + y); type != None) ++count[type];
        return count;
    }
    int At(int x, int y) const { return board->TypeAt(10 + x, 10 + y); }

    std::optional<TestBoard> board;
    int width = 0, height = 0;
    std::vector<WrongMerge::Hint> warned;
};
using Pieces = std::map<int, int>;
}  // namespace

TEST_F(Merges, ThreePiecesBecomeOneOnTheTargetCell) {
    Lay({"A1 . . .", "A1 . . A1", ". . . ."});
    Drag(3, 1, 0, 1);
    EXPECT_EQ(Count(), (Pieces{{A2, 1}})) << board->Picture();
    EXPECT_EQ(At(0, 1), A2);
}
TEST_F(Merges, FourPiecesMakeOneAndLeaveOneAndFiveMakeTwo) {
    Lay({"A1 A1 A1 . . A1", ". . . . . .", "B1 B1 B1 B1 . B1"});
    Drag(5, 2, 0, 2);
    EXPECT_EQ(At(0, 2), A2) << board->Picture();
    Drag(5, 0, 1, 0);
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {A2, 1}, {B2, 2}})) << board->Picture();
}
TEST_F(Merges, TheMiddlePieceOfThreeMergesWithBothNeighbours) {
    Lay({"A1 A1 A1 . B1 B1", ". . . . . .", "C1 C1 C1 C1 . ."});
    Drag(1, 2, 2, 2);
    Drag(4, 2, 5, 2);
    // Merges three of the four. The one on the left stays, as only the dragged piece connected it to the others.
    Drag(1, 0, 2, 0);
    EXPECT_EQ(Count(), (Pieces{{A2, 1}, {B1, 2}, {C1, 1}, {C2, 1}})) << board->Picture();
    EXPECT_EQ(At(2, 2), A2);
}
TEST_F(Merges, DifferentPiecesSwapIfAdjacentElseTheTargetMovesAside) {
    Lay({"A1 B1 . .", ". . . C1"});
    Drag(0, 1, 1, 1);
    EXPECT_TRUE(At(0, 1) == B1 && At(1, 1) == A1) << board->Picture();
    Drag(3, 0, 0, 1);
    EXPECT_EQ(At(0, 1), C1) << board->Picture();
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {B1, 1}, {C1, 1}}));
    EXPECT_TRUE(warned.empty());
}
// Wonders take 2 x 2 cells, and their position is the lower left one.
TEST_F(Merges, WondersSwapPlacesWithOtherPiecesIfThereIsNoFreeCell) {
    Lay({". . A1 B1", "AM . C1 D1"});
    Drag(0, 0, 2, 0);
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {B1, 1}, {C1, 1}, {D1, 1}, {AM, 4}})) << board->Picture();
    EXPECT_TRUE(At(2, 0) == AM && At(3, 1) == AM) << board->Picture();
    Drag(2, 0, 1, 0);
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {B1, 1}, {C1, 1}, {D1, 1}, {AM, 4}})) << board->Picture();
    EXPECT_TRUE(At(1, 0) == AM && At(2, 1) == AM) << board->Picture();
    EXPECT_EQ(board->Logic().EmptyCellsFinder()->EmptyCount(), 0U);
}
TEST_F(Merges, WondersPushOtherPiecesAsideIfThereAreFreeCells) {
    Lay({". . . A1 . .", "AM . . B1 . .", ". . . . . ."});
    Drag(0, 1, 3, 1);
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {B1, 1}, {AM, 4}})) << board->Picture();
    EXPECT_TRUE(At(3, 1) == AM && At(4, 2) == AM) << board->Picture();
}
TEST_F(Merges, WondersAreCreatedOnlyWhereTheyHaveEnoughFreeCells) {
    Lay({"A1 B1 .", "A1 A1 B1"});
    const auto build = New<ModificationPiecesAction>();
    build->NextPieces = {AM};
    build->To = TestBoard::At(11, 10);
    build->Positions = {TestBoard::At(10, 10), TestBoard::At(10, 11), build->To};
    const auto before = board->Picture();
    EXPECT_FALSE(build->PerformAction(*board->board));
    EXPECT_EQ(board->Picture(), before) << "nothing is taken for what can't be built";
    board->Logic().RemovePieceAt(TestBoard::At(11, 11));
    EXPECT_TRUE(build->PerformAction(*board->board));
    EXPECT_EQ(Count(), (Pieces{{AM, 4}, {B1, 1}})) << board->Picture();
}
TEST_F(Merges, GivesAHintIfAnAttemptedMergeFails) {
    Lay({"A1 . A1 .", "B1 B1 . C1"});
    Drag(0, 1, 2, 1);
    Drag(3, 0, 0, 0);
    EXPECT_EQ(warned, (std::vector{WrongMerge::TwoItems, WrongMerge::UnlikeItems})) << board->Picture();
}
TEST_F(Merges, GivesNoHintsForPiecesThatCannotMerge) {
    Lay({"PR_A4 PR_A4 A8 A8", "Boost_CR Boost_CR Boost_CR3 ."});
    // None of these pairs can merge, so the game must not show a hint about merging.
    Drag(0, 1, 1, 1);  // Beds.
    Drag(2, 1, 3, 1);  // The last pieces of a chain.
    Drag(0, 0, 1, 0);  // Wishing orbs.
    Drag(1, 0, 2, 0);  // A wishing orb and its splinter.
    Drag(2, 0, 2, 1);  // A wishing orb and the last piece of a chain.
    EXPECT_TRUE(warned.empty()) << board->Picture();
}
TEST_F(Merges, APieceDroppedOnALikeOneIgnoresThePieceBehindIt) {
    Lay({". B1 . . .", ". . A1 . A1"});
    auto& hand = *board->hand;
    hand.Down(hand.Middle(TestBoard::At(14, 10)));
    // The finger is on the picture of the piece, which reaches above its cell.
    hand.Move(hand.Middle(TestBoard::At(12, 10)) + Vec2{0, 0.4F});
    hand.Up();
    PlayerHand::Watch();
    EXPECT_TRUE(At(1, 1) == B1 && At(2, 0) == A1 && At(4, 0) == None) << board->Picture();
    EXPECT_EQ(warned, std::vector{WrongMerge::TwoItems});
}
// A piece may be locked while the player holds it, for example a surprise that lets out its pieces.
TEST_F(Merges, APieceThatIsLockedWhileDraggedDoesNotMerge) {
    Lay({"A1 A1 A1"});
    auto& hand = *board->hand;
    hand.Down(hand.Middle(TestBoard::At(11, 10)));
    board->Logic().LockCell(TestBoard::At(11, 10), *board->board);
    hand.Move(hand.Middle(TestBoard::At(12, 10)) - Hand::kAboveFinger);
    hand.Up();
    PlayerHand::Watch();
    EXPECT_EQ(Count(), (Pieces{{A1, 3}})) << board->Picture();
}
TEST_F(Merges, AWishingOrbReplacesAnyPieceInAMerge) {
    Lay({"A4 A4 . .", ". . . Boost_CR"});
    Drag(3, 0, 0, 1);
    EXPECT_EQ(Count(), (Pieces{{A5Fake, 1}})) << board->Picture();
}
TEST_F(Merges, FourSplintersMakeAWishingOrbOnTheTargetCellAndLeaveOne) {
    Lay({"Boost_CR3 Boost_CR3 Boost_CR3 . Boost_CR3", ". . . . ."});
    Drag(4, 1, 1, 1);
    EXPECT_EQ(Count(), (Pieces{{Boost_CR, 1}, {Boost_CR3, 1}})) << board->Picture();
    EXPECT_EQ(At(1, 1), Boost_CR);
}
TEST_F(Merges, PiecesLeftOverFromAMergeAreNotReportedAsNew) {
    Lay({"A1 A1 A1 . A1", ". . . . .", "B1 B1 B1 . Boost_CR"});
    std::vector<int> announced;
    board->Logic().PieceFlyer()->OnReachedForQuests.Connect(
        Always{[&](Piece& piece) { announced.push_back(piece.PieceType()); }});
    Drag(4, 2, 2, 2);
    Drag(4, 0, 2, 0);
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {A2, 1}, {B2, 1}, {Boost_CR, 1}})) << board->Picture();
    EXPECT_EQ(announced, (std::vector<int>{A2, B2}));
}
TEST_F(Merges, PiecesCantBeDroppedOnTreesOrWater) {
    Lay({"A1 . OB1_A .", ". . . ."});
    const auto before = board->Picture();
    Drag(0, 1, 2, 1);
    Drag(0, 1, 0, 3);
    EXPECT_EQ(board->Picture(), before);
}
TEST_F(Merges, AMergeOnAFullBoardLosesNoPieces) {
    Lay({"A1 A1 A1", "A1 A1 B1", "B1 C1 C1"});
    Drag(0, 2, 1, 2);
    EXPECT_EQ(Count(), (Pieces{{A2, 2}, {B1, 2}, {C1, 2}})) << board->Picture();
}

struct UnicornEvent : IEventGames {
    bool running = false;
    bool IsInProgress(EventGameType type) const override { return running && type == EventGameType::UnicornIsland; }
    const CurrencyPair* RewardForBuilding(int) const override { return nullptr; }
};
TEST_F(Merges, BuildingsOnAnEventIslandPayTokensOnlyWhileTheEventRuns) {
    const auto hub = New<GameDataManager>();
    GameDataService::SetManager(hub);
    hub->Add<PiecesDataManager>();
    const FullPurse purse;
    ProfileService::Current()->ToggleField("event1");
    const auto event = New<UnicornEvent>();
    EventGamesService::SetManager(event);
    Lay({"E1_A2 E1_A2 . E1_A2", ". . . .", "E1_A2 E1_A2 . E1_A2"});
    const auto build = [&](int y) {
        Drag(3, y, 1, y);
        board->Logic()
            .GetPieceAt(TestBoard::At(11, 10 + y))
            ->GetComponent<PieceStateComponent>()
            ->SetState(BuildingState::Complete);
        PlayerHand::Watch();
    };
    build(2);
    EXPECT_EQ(purse["EventToken"].Amount, 0);
    event->running = true;
    build(0);
    EXPECT_EQ(Count(), (Pieces{{E1_A3, 2}})) << board->Picture();
    EXPECT_GT(purse["EventToken"].Amount, 0);
}

TEST(MergeRule, MakesTwoPiecesFromFiveAndOneFromThree) {
    const auto made = [](int count, bool orb = false) {
        auto r = SimpleMatchActionBuilder::Calculation(A1, A2, 3, count, orb).pieces;
        std::sort(r.begin(), r.end());
        return r;
    };
    using L = std::vector<int>;
    const std::map<int, L> table{
        {2, {}},           {3, {A2}},         {4, {A1, A2}},     {5, {A2, A2}},          {6, {A2, A2}},
        {7, {A1, A2, A2}}, {8, {A2, A2, A2}}, {9, {A2, A2, A2}}, {10, {A2, A2, A2, A2}}, {12, {A1, A2, A2, A2, A2}}};
    for (const auto& [count, pieces] : table) EXPECT_EQ(made(count), pieces) << count;
    EXPECT_EQ(made(4, true), (L{A2, Boost_CR}));
}
