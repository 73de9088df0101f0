// What becomes of pieces that are dropped on each other, through the player's finger, as boards before and after.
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
#include "profile/matches_counter.h"
#include "robot/test_board.h"
#include "support/full_purse.h"
#include "world/buildings/building.h"

namespace {
using enum PieceType::Id;

// A small lawn, 10,10 its lower left cell; "." is free ground.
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
    std::map<int, int> Count() const {  // pieces by type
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

TEST_F(Merges, ThreeBecomeOneOnTheTarget) {
    Lay({"A1 . . .", "A1 . . A1", ". . . ."});
    Drag(3, 1, 0, 1);
    EXPECT_EQ(Count(), (Pieces{{A2, 1}})) << board->Picture();
    EXPECT_EQ(At(0, 1), A2);
}
TEST_F(Merges, FourGiveOneBackAndFiveMakeTwo) {
    Lay({"A1 A1 A1 . . A1", ". . . . . .", "B1 B1 B1 B1 . B1"});
    Drag(5, 2, 0, 2);
    EXPECT_EQ(At(0, 2), A2) << board->Picture();
    Drag(5, 0, 1, 0);
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {A2, 1}, {B2, 2}})) << board->Picture();
}
TEST_F(Merges, TheMiddleOneTakesTheFriendsOnBothItsSides) {
    Lay({"A1 A1 A1 . B1 B1", ". . . . . .", "C1 C1 C1 C1 . ."});
    Drag(1, 2, 2, 2);
    Drag(4, 2, 5, 2);
    Drag(1, 0, 2, 0);  // three without the first, which stays
    EXPECT_EQ(Count(), (Pieces{{A2, 1}, {B1, 2}, {C1, 1}, {C2, 1}})) << board->Picture();
    EXPECT_EQ(At(2, 2), A2);
}
TEST_F(Merges, NeighboursSwapAndOthersMakeRoom) {
    Lay({"A1 B1 . .", ". . . C1"});
    Drag(0, 1, 1, 1);
    EXPECT_TRUE(At(0, 1) == B1 && At(1, 1) == A1) << board->Picture();
    Drag(3, 0, 0, 1);
    EXPECT_EQ(At(0, 1), C1) << board->Picture();
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {B1, 1}, {C1, 1}}));
    EXPECT_TRUE(warned.empty());
}
// Named by their lower left cell.
TEST_F(Merges, CastlesChangePlacesWithWhatStandsThereWhenThereIsNoRoom) {
    Lay({". . A1 B1", "AM . C1 D1"});
    Drag(0, 0, 2, 0);
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {B1, 1}, {C1, 1}, {D1, 1}, {AM, 4}})) << board->Picture();
    EXPECT_TRUE(At(2, 0) == AM && At(3, 1) == AM) << board->Picture();
    Drag(2, 0, 1, 0);
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {B1, 1}, {C1, 1}, {D1, 1}, {AM, 4}})) << board->Picture();
    EXPECT_TRUE(At(1, 0) == AM && At(2, 1) == AM) << board->Picture();
    EXPECT_EQ(board->Logic().EmptyCellsFinder()->EmptyCount(), 0U);
}
TEST_F(Merges, CastlesPushWhatStandsThereAside) {
    Lay({". . . A1 . .", "AM . . B1 . .", ". . . . . ."});
    Drag(0, 1, 3, 1);
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {B1, 1}, {AM, 4}})) << board->Picture();
    EXPECT_TRUE(At(3, 1) == AM && At(4, 2) == AM) << board->Picture();
}
TEST_F(Merges, CastlesAreMadeWhereTheyHaveRoom) {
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
TEST_F(Merges, WarnsWhereAMergeWasMeant) {
    Lay({"A1 . A1 .", "B1 B1 . C1"});
    Drag(0, 1, 2, 1);
    Drag(3, 0, 0, 0);
    EXPECT_EQ(warned, (std::vector{WrongMerge::TwoItems, WrongMerge::UnlikeItems})) << board->Picture();
}
TEST_F(Merges, PromisesNoneThatCannotBe) {
    Lay({"PR_A4 PR_A4 A8 A8", "Boost_CR Boost_CR Boost_CR3 ."});
    Drag(0, 1, 1, 1);  // beds
    Drag(2, 1, 3, 1);  // last houses
    Drag(0, 0, 1, 0);  // orbs
    Drag(1, 0, 2, 0);  // an orb on its splinter
    Drag(2, 0, 2, 1);  // and on a house
    EXPECT_TRUE(warned.empty()) << board->Picture();
}
TEST_F(Merges, TwoAlikeComeTogetherWhateverStandsBehindThem) {
    Lay({". B1 . . .", ". . A1 . A1"});
    auto& hand = *board->hand;
    hand.Down(hand.Middle(TestBoard::At(14, 10)));
    hand.Move(hand.Middle(TestBoard::At(12, 10)) + Vec2{0, 0.4F});  // where its picture is
    hand.Up();
    PlayerHand::Watch();
    EXPECT_TRUE(At(1, 1) == B1 && At(2, 0) == A1 && At(4, 0) == None) << board->Picture();
    EXPECT_EQ(warned, std::vector{WrongMerge::TwoItems});
}
TEST_F(Merges, WhatIsBusyInTheHandBringsNoFriends) {  // as a surprise that lets out its pieces
    Lay({"A1 A1 A1"});
    auto& hand = *board->hand;
    hand.Down(hand.Middle(TestBoard::At(11, 10)));
    board->Logic().LockCell(TestBoard::At(11, 10), *board->board);
    hand.Move(hand.Middle(TestBoard::At(12, 10)) - Hand::kAboveFinger);
    hand.Up();
    PlayerHand::Watch();
    EXPECT_EQ(Count(), (Pieces{{A1, 3}})) << board->Picture();
}
TEST_F(Merges, TheOrbStandsInForAnyPiece) {
    Lay({"A4 A4 . .", ". . . Boost_CR"});
    Drag(3, 0, 0, 1);
    EXPECT_EQ(Count(), (Pieces{{A5Fake, 1}})) << board->Picture();
}
TEST_F(Merges, TheOrbIsMadeOnTheTargetAndASplinterComesBack) {
    Lay({"Boost_CR3 Boost_CR3 Boost_CR3 . Boost_CR3", ". . . . ."});
    Drag(4, 1, 1, 1);
    EXPECT_EQ(Count(), (Pieces{{Boost_CR, 1}, {Boost_CR3, 1}})) << board->Picture();
    EXPECT_EQ(At(1, 1), Boost_CR);
}
TEST_F(Merges, WhatComesBackIsNotAnnouncedAsNew) {
    Lay({"A1 A1 A1 . A1", ". . . . .", "B1 B1 B1 . Boost_CR"});
    std::vector<int> announced;
    board->Logic().PieceFlyer()->OnReachedForQuests.Connect(
        Always{[&](Piece& piece) { announced.push_back(piece.PieceType()); }});
    Drag(4, 2, 2, 2);
    Drag(4, 0, 2, 0);
    EXPECT_EQ(Count(), (Pieces{{A1, 1}, {A2, 1}, {B2, 1}, {Boost_CR, 1}})) << board->Picture();
    EXPECT_EQ(announced, (std::vector<int>{A2, B2}));
}
TEST_F(Merges, TreesAndWaterTakeNothing) {
    Lay({"A1 . OB1_A .", ". . . ."});
    const auto before = board->Picture();
    Drag(0, 1, 2, 1);
    Drag(0, 1, 0, 3);
    EXPECT_EQ(board->Picture(), before);
}
TEST_F(Merges, NothingIsLostWithoutFreeGround) {
    Lay({"A1 A1 A1", "A1 A1 B1", "B1 C1 C1"});
    Drag(0, 2, 1, 2);
    EXPECT_EQ(Count(), (Pieces{{A2, 2}, {B1, 2}, {C1, 2}})) << board->Picture();
}

struct UnicornEvent : IEventGames {
    bool running = false;
    bool IsInProgress(EventGameType type) const override { return running && type == EventGameType::UnicornIsland; }
    const CurrencyPair* RewardForBuilding(int) const override { return nullptr; }
};
TEST_F(Merges, BuildingsOfAnIslandPayTokensWhileItsEventRuns) {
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

TEST(MergeRule, CountsFivesAndRest) {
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

TEST(MatchesCounter, RemembersHowWellThePlayerMerges) {
    const auto counter = New<MatchesCounter>();
    EXPECT_TRUE(counter->Deserialize("7;0.5"));
    counter->AddMatch(5);
    EXPECT_EQ(counter->Serialize(), "8;0.55");
    counter->AddMatch(3);
    EXPECT_EQ(counter->Serialize(), "9;0.495");
    EXPECT_FALSE(counter->Deserialize("7"));
}
