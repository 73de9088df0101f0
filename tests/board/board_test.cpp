#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "board/board_actions.h"
#include "board/board_events.h"
#include "board/board_random.h"
#include "board/board_states.h"
#include "board/empty_cells_finder.h"
#include "board/piece_positions_cache.h"
#include "engine/ui/touch.h"
#include "merge/board_manipulator.h"
#include "pieces/touch_reaction.h"
#include "render/board_renderer.h"
#include "support/test_board.h"

namespace {
using testing::ElementsAre;
using testing::UnorderedElementsAre;
using enum PieceType::Id;

PieceBuilders Builders() {
    const auto simple = std::make_shared<SimplePieceBuilder>();
    const auto fixed = std::make_shared<GenericPieceBuilder>();
    return {{Empty, std::make_shared<EmptyPieceBuilder>()},
            {A1, simple},
            {A2, simple},
            {B1, simple},
            {AM, std::make_shared<MulticellularPieceBuilder>()},
            {OB1_A, BuildPieceBuilders().at(OB1_A)},
            {LockedEmpty, fixed}};
}

struct Listener : Object {
    std::vector<std::string> told;
    template <class Event>
    void Hear(BoardController& board, const std::string& name) {
        board.Events().On<Event>().Connect(this, [this, name](const Event& event) {
            if constexpr (requires { event.PieceType; }) told.push_back(name + std::to_string(event.PieceType));
            else told.push_back(name);
        });
    }
};

struct BoardTest : testing::Test, TestBoard {
    BoardTest() : TestBoard((PieceType::Init(), Builders())) {}
};

// Pieces and cells.

TEST_F(BoardTest, AddingAndRemovingAPieceRaisesOneEventEach) {
    const auto listener = New<Listener>();
    listener->Hear<PieceAdded>(*board, "+");
    listener->Hear<PieceRemoved>(*board, "-");
    EXPECT_EQ(Logic().GetElementTypeAt(At(5, 5)), BoardLogicComponent::kFresh);
    Put(A1, 5, 5);
    EXPECT_FALSE(Logic().AddPieceToBoard(5, 5, board->CreatePieceFromType(B1)));
    EXPECT_FALSE(Logic().AddPieceToBoard(40, 5, board->CreatePieceFromType(B1)));
    EXPECT_EQ(TypeAt(5, 5), A1);

    EXPECT_FALSE(Logic().RemovePiecesAt({At(5, 5), At(6, 5)}));  // Cell (6, 5) is empty; (5, 5) is cleared anyway.
    EXPECT_TRUE(Logic().IsEmpty(At(5, 5)));
    EXPECT_EQ(Logic().GetElementTypeAt(At(5, 5)), BoardLogicComponent::kRemoved);
    EXPECT_THAT(listener->told, ElementsAre("+1000101", "-1000101"));
    EXPECT_EQ(board->CreatePieceFromType(-7), nullptr);
}

TEST_F(BoardTest, CellsOutsideTheBoardHaveNoPieceAndCantBeLocked) {
    for (const BoardPosition p : {BoardPosition{40, 0, 1}, {0, -1, 1}, {3, 3, 3}, {3, 3, -1}}) {
        Logic().LockCell(p, *hand);
        EXPECT_FALSE(Logic().IsLockedCell(p)) << p.ToString();
        EXPECT_EQ(Logic().GetElementTypeAt(p), BoardLogicComponent::kOutside);
        EXPECT_FALSE(Logic().RemovePieceAt(p));
    }
}

TEST_F(BoardTest, APieceOfSeveralCellsIsMovedAndRemovedAsAWhole) {
    Put(A1, 6, 6);
    const auto castle = board->CreatePieceFromType(AM);
    EXPECT_FALSE(Logic().AddPieceToBoard(5, 5, castle)) << "its upper right cell is taken";
    EXPECT_FALSE(Logic().AddPieceToBoard(39, 5, castle)) << "half of it would hang over the edge";
    EXPECT_EQ(TypeAt(5, 5), None);
    ASSERT_TRUE(Logic().MovePieceFromTo(At(6, 6), At(7, 6)));
    ASSERT_TRUE(Logic().AddPieceToBoard(5, 5, castle));
    EXPECT_FALSE(Logic().MovePieceFromTo(At(5, 5), At(6, 5))) << "something is in the way of its upper right cell";
    EXPECT_FALSE(Logic().MovePieceFromTo(At(5, 5), At(39, 5))) << "half of it would hang over the edge";
    EXPECT_EQ(TypeAt(6, 6), AM) << Picture();
    EXPECT_TRUE(Logic().MovePieceFromTo(At(6, 6), At(5, 6))) << "taken by any of its cells, over its own ones";
    EXPECT_TRUE(Logic().IsEmpty(At(5, 5)));
    EXPECT_THAT(Logic().PositionsCache()->GetPiecePositionsByType(AM), ElementsAre(At(5, 6)));
    EXPECT_TRUE(Logic().RemovePieceAt(At(6, 7)));
    for (const auto& p : BoardPosition::GetRect(At(5, 5), 2, 3)) EXPECT_TRUE(Logic().IsEmpty(p)) << Picture();
    EXPECT_EQ(Logic().EmptyCellsFinder()->EmptyCount(), 6u) << "every cell it ever left";
}

TEST_F(BoardTest, OnlyPiecesOfASingleCellCanSwap) {
    Put(A1, 1, 1);
    Put(B1, 3, 1);
    Put(AM, 5, 1);
    EXPECT_TRUE(Logic().SwapPieces(At(1, 1), At(3, 1)));
    EXPECT_EQ(TypeAt(1, 1), B1);
    EXPECT_THAT(Logic().PositionsCache()->GetPiecePositionsByType(A1), ElementsAre(At(3, 1)));
    EXPECT_FALSE(Logic().SwapPieces(At(1, 1), At(2, 1)));
    EXPECT_FALSE(Logic().SwapPieces(At(1, 1), At(5, 1)));
    EXPECT_EQ(TypeAt(1, 1), B1);
}

TEST_F(BoardTest, LocksOfACellAreCountedAndSomeHoldersCanBeIgnored) {
    const auto a = New<Listener>();
    const std::vector<std::type_index> listeners{typeid(Listener)};
    const auto p = At(3, 3);
    Logic().LockCells({p, p}, *a);
    Logic().UnlockCell(p, *a);
    EXPECT_TRUE(Logic().IsLockedCell(p));
    EXPECT_FALSE(Logic().IsLockedCell(p, listeners));
    Logic().LockCell(p, *hand);
    EXPECT_TRUE(Logic().IsLockedCell(p, listeners));
    EXPECT_FALSE(Logic().IsUnlockedFromTo(At(1, 1), At(5, 4)));
    EXPECT_TRUE(Logic().IsUnlockedFromTo(At(1, 2), At(5, 2)));

    const auto locker = New<LockerComponent>();
    locker->Lock(*a, false);
    locker->Lock(*a, false);
    locker->Unlock(*a);
    EXPECT_FALSE(locker->IsLocked());
}

TEST_F(BoardTest, CellsConvertToWorldPositionsAndBack) {
    const auto& definition = *board->BoardDef();
    for (const auto p : {BoardPosition{0, 0}, {39, 0}, {0, 39}, {17, 23}})
        EXPECT_EQ(definition.GetSectorPosition(definition.GetPiecePosition(p.X, p.Y).Flat()), p);
    const auto left = definition.GetSectorWorldPosition(0, 5), next = definition.GetSectorWorldPosition(1, 5);
    // A point a quarter cell off the board counts as column 0.
    EXPECT_EQ(definition.GetSectorPosition((left - (next - left) * 0.25).Flat()).X, 0);
    EXPECT_GT(next.x, left.x);
    EXPECT_LT(next.y, left.y) << "X goes to the lower right of the screen";
    EXPECT_EQ(BoardLayer::GetDefaultLayerIndexBy({39, 0, 1}, 40, 40), -29567);
}

// Actions, events and random numbers.

struct Note : IBoardAction {
    Note(std::vector<int>& notes, int number, std::function<void(BoardController&)> then = {})
        : notes(notes), number(number), then(std::move(then)) {}
    std::vector<int>& notes;
    int number;
    std::function<void(BoardController&)> then;
    bool PerformAction(BoardController& board) override {
        notes.push_back(number);
        if (then) then(board);
        return true;
    }
};

TEST_F(BoardTest, AStepRunsActionsByLaneAndNewActionsInTheNextStep) {
    std::vector<int> notes;
    auto& executor = *board->ActionExecutor();
    const auto add = [&](int number, int lane, std::function<void(BoardController&)> then = {}) {
        executor.AddAction(New<Note>(notes, number, std::move(then)), BoardActionMode::MultiMode, lane);
    };
    executor.PerformStep();
    EXPECT_EQ(executor.StepIndex(), 0) << "nothing was ever queued";
    add(5, 5);
    add(1, 0, [&](auto&) {
        add(6, -1);
        throw std::runtime_error("this one fails");
    });
    add(2, 0);
    add(-1, -1);
    executor.AddActionOnTop(New<Note>(notes, 0));
    executor.AddAction(New<Note>(notes, 99), BoardActionMode::SingleMode);  // Ignored: a Note is queued already.

    board->Session()->Pause(true, *hand);
    Frame::Step(0.1);
    EXPECT_THAT(notes, ElementsAre());
    board->Session()->Pause(false, *hand);
    Frame::Step(0.1);
    EXPECT_THAT(notes, ElementsAre(-1, 0, 1, 2, 5));
    EXPECT_EQ(LogBook::errors, 1);
    LogBook::errors = 0;
    EXPECT_TRUE(executor.IsHasActionInQueueByType<Note>());
    Frame::Step(0.1);
    EXPECT_EQ(notes.back(), 6);
}

TEST_F(BoardTest, TheListenerConnectedLastIsCalledFirst) {
    const auto a = New<Listener>();
    auto b = New<Listener>();
    auto& matched = board->Events().On<PiecesMatched>();
    a->Hear<PiecesMatched>(*board, "first");
    b->Hear<PiecesMatched>(*board, "gone");
    matched.Connect(a.get(), [&] {
        a->told.push_back("last");
        matched.Disconnect(b.get());
        a->Hear<PiecesMatched>(*board, "later");
    });
    board->Events().Raise(PiecesMatched{});
    EXPECT_THAT(a->told, ElementsAre("last", "first"));
    EXPECT_THAT(b->told, ElementsAre());
}

TEST_F(BoardTest, RandomNumbersAreDrawnByWeight) {
    int nines = 0;
    for (int i = 0; i < 1000; ++i) nines += board->Random()->GetRandom(0, 10, {{7, 1}, {9, 3}}) == 9;
    EXPECT_NEAR(nines, 750, 60);
    EXPECT_LT(board->Random()->GetRandom(0, 10, {{77, 0}}), 10);
}

// Search for free cells and pieces.

TEST_F(BoardTest, FreeCellsAreFoundFromNearToFar) {
    Water(10, 10, 5, 1);
    Put(A1, 10, 10);
    Open();
    auto& finder = *Logic().EmptyCellsFinder();
    EXPECT_EQ(finder.EmptyCount(), 4u) << Picture();
    Logic().LockCell(At(11, 10), *hand);
    EXPECT_THAT(finder.FindNear(At(10, 10), 2), ElementsAre(At(12, 10), At(13, 10)));
    EXPECT_TRUE(finder.CheckFreeSpaceNearPositionHard(At(0, 0), 3));
    EXPECT_FALSE(finder.CheckFreeSpaceNearPositionHard(At(0, 0), 4));
    EXPECT_TRUE(finder.CheckFreeSpaceNearPositionSoft(At(0, 0), 4));
    EXPECT_THAT(finder.CheckInFrontOrFindRandomNear(At(13, 11), 1), ElementsAre(At(13, 10)));
    EXPECT_THAT(finder.FindRandomNearestSimilar(At(14, 10), {{A1, 9}}),
                UnorderedElementsAre(At(12, 10), At(13, 10), At(14, 10)));
    Logic().UnlockCell(At(11, 10), *hand);
    hand->SetPosition(hand->Middle(At(12, 10)));
    EXPECT_THAT(finder.FindRandomNearestSimilar(At(14, 10), {{A1, 1}}), ElementsAre(At(11, 10))) << "beside its like";
    EXPECT_EQ(finder.FindFreePointNearScreenCenter(), At(12, 10));
}

TEST_F(BoardTest, FreeCellsHiddenBehindTallPiecesCountAsFartherAway) {
    Water(10, 10, 8, 1);
    Put(A1, 10, 10);
    Open();
    auto& finder = *Logic().EmptyCellsFinder();
    finder.IsHidden = [](BoardPosition p) { return p.X == 11 || p.X == 12; };
    EXPECT_THAT(finder.FindNear(At(10, 10), 3), ElementsAre(At(13, 10), At(11, 10), At(14, 10)));
    EXPECT_THAT(finder.FindNear(At(10, 10), 9).size(), 7) << "none is left out";
    EXPECT_THAT(finder.CheckInFrontOrFindRandomNear(At(11, 11), 7).size(), 7);
    hand->SetPosition(hand->Middle(At(13, 10)));
    EXPECT_THAT(finder.FindRandomNearestSimilar(At(14, 10), {{A1, 1}}), ElementsAre(At(14, 10)))
        << "she wouldn't see it beside its like";
    finder.IsHidden = [](BoardPosition p) { return p.X <= 13; };
    for (int i = 0; i < 40; ++i) EXPECT_GT(finder.CheckInFrontOrFindRandomNear(At(13, 12), 1).at(0).X, 13);
    finder.IsHidden = [](BoardPosition) { return true; };
    EXPECT_THAT(finder.CheckInFrontOrFindRandomNear(At(13, 11), 1).size(), 1);
}

TEST_F(BoardTest, TheNearestFreeBlockOf2x2CellsIsFound) {
    Water(4, 4, 6, 6);
    const auto& finder = *Logic().EmptyCellsFinder();
    Put(A1, 5, 5);
    EXPECT_EQ(finder.Find2x2Area(At(5, 5))->front(), At(5, 6)) << Picture();
    Put(A1, 5, 7);
    EXPECT_EQ(finder.Find2x2Area(At(5, 5))->front(), At(6, 6));
    EXPECT_EQ(finder.Find2x2Area(At(39, 39))->front(), At(8, 8)) << "the whole block is land";
    Logic().EmptyCellsFinder()->IsHidden = [&](BoardPosition p) { return p == At(7, 6); };
    EXPECT_NE(finder.Find2x2Area(At(5, 5))->front(), At(6, 6)) << "where nobody sees it";
    Logic().EmptyCellsFinder()->IsHidden = [](BoardPosition) { return true; };
    EXPECT_EQ(finder.Find2x2Area(At(5, 5))->front(), At(6, 6)) << "better than nowhere";
}

TEST_F(BoardTest, TheCacheFindsPiecesByTypeAndDistance) {
    for (const int x : {9, 3, 6}) Put(A1, x, 0);
    auto& cache = *Logic().PositionsCache();
    EXPECT_EQ(cache.GetCountByTypes({A1, B1, A1}), 6);
    Logic().LockCell(At(6, 0), *hand);
    EXPECT_THAT(cache.GetNearestByType(A1, At(7, 0), 2, true), ElementsAre(At(9, 0), At(3, 0)));
    EXPECT_THAT(cache.GetNearestByType(B1, At(7, 0), 2, false), ElementsAre());
    EXPECT_THAT(cache.GetRandomPositions(A1, 10), UnorderedElementsAre(At(3, 0), At(6, 0), At(9, 0)));
}

// Pieces that the player can't reach.

struct Reach : BoardTest {
    // A row of land, from the left: reachable ground, a tree, a piece, another tree, another piece. The trees close the
    // way to the pieces.
    void SetUp() override {
        Water(10, 10, 12, 1);
        Put(OB1_A, 15, 10);
        behind_first_tree = Put(A1, 16, 10);
        Put(OB1_A, 18, 10);
        behind_both_trees = Put(B1, 19, 10);
        Open();
    }
    Handle<Piece> behind_first_tree, behind_both_trees;
};

TEST_F(Reach, PiecesBehindATreeCanBeReachedOnceItIsFelled) {
    const auto& paths = *board->PathfindLocker();
    EXPECT_FALSE(paths.HasPath(*behind_first_tree)) << Picture();
    EXPECT_FALSE(paths.HasPath(*behind_both_trees));
    EXPECT_THAT(paths.GetBlockPathPositions(*behind_first_tree), testing::IsSupersetOf({At(15, 10), At(18, 10)}));
    EXPECT_EQ(TypeAt(17, 10), LockedEmpty);
    EXPECT_THAT(Logic().PositionsCache()->GetUnlockedPiecePositionsByType(A1), ElementsAre());

    const auto fell = [&](int x) {
        const auto tree = Logic().RemoveAndGetPieceFromBoard(At(x, 10));
        board->PathfindLocker()->RecalcCacheOnPieceRemoved(tree->PieceType());
        for (int i = 0; i < 3; ++i) Frame::Step(0.1);
    };
    fell(15);
    EXPECT_TRUE(paths.HasPath(*behind_first_tree)) << Picture();
    EXPECT_FALSE(paths.HasPath(*behind_both_trees)) << Picture();
    EXPECT_TRUE(Logic().IsEmpty(At(17, 10))) << "locked ground goes with the lock";
    EXPECT_EQ(TypeAt(20, 10), LockedEmpty);
    Logic().RemovePieceAt(At(19, 10));
    behind_both_trees = Put(A2, 19, 10);
    EXPECT_FALSE(paths.HasPath(*behind_both_trees)) << "what takes the place of a closed piece is closed too";
    fell(18);
    EXPECT_TRUE(paths.HasPath(*behind_both_trees)) << Picture();
    EXPECT_TRUE(paths.GetBlockPathPositions(*behind_both_trees).empty());
}

TEST_F(BoardTest, APathCanCrossOneCellOfSceneryButNotTwo) {
    Water(10, 10, 6, 1);
    auto& scenery = board->BoardDef()->Scenery;
    scenery = CellSet(40, 40);
    const auto piece = Put(A1, 10, 10);
    CellSet goal(40, 40);
    goal.Add(At(15, 10));
    const auto found = [&] { return board->Pathfinder()->HasPath(At(10, 10), goal, *piece).Found; };
    scenery.Add(At(12, 10));
    EXPECT_TRUE(found());
    scenery.Add(At(13, 10));
    EXPECT_FALSE(found());
}

// Dragging and tapping pieces.

struct TouchTest : BoardTest {
    void SetUp() override {
        Water(10, 10, 10, 10);
        piece = Put(A1, 12, 12);
        Open();
    }
    void Wait(double seconds) {
        for (; seconds > 0; seconds -= 0.1) Frame::Step(0.1);
    }
    Vec2 ViewAt() const { return piece->ActorView()->Owner()->Position().Flat(); }
    bool Free() const {
        return !hand->CameraMove.IsLocked() && Touch::ui_layers == ~0u &&
               !board->GetComponent<BoardManipulatorComponent>()->IsDragging();
    }
    Handle<Piece> piece;
};

TEST_F(TouchTest, ADraggedPieceLandsWhereItIsShown) {
    const auto start = hand->Middle(At(12, 12));
    hand->Down(start);
    hand->Move(start + Vec2{0.2f, 0});
    EXPECT_FALSE(board->GetComponent<BoardManipulatorComponent>()->IsDragging());
    EXPECT_TRUE(hand->CameraMove.IsLocked()) << "the camera waits for the piece";
    const auto end = hand->Middle(At(15, 16));
    hand->Move(end - Vec2{0, 0.5f});
    EXPECT_TRUE(board->GetComponent<BoardManipulatorComponent>()->IsDragging());
    EXPECT_EQ(Touch::ui_layers, 0u);
    EXPECT_NEAR((ViewAt() - end).Length(), 0, 1e-3);
    hand->Up();
    EXPECT_TRUE(Free());
    Wait(0.5);
    EXPECT_EQ(TypeAt(15, 16), A1) << Picture();
    EXPECT_FALSE(piece->ActorView()->IsOutOfPlace());
}

// A dragged piece is shown above the fingertip. So the player can drop it in a neighbouring cell while the finger is
// still over the old one.
TEST_F(TouchTest, APieceCanBeDraggedToEveryNeighbouringCell) {
    for (const auto to : {At(11, 12), At(11, 13), At(12, 13), At(13, 13), At(12, 12)}) {
        const auto from = piece->CachedPosition();
        hand->Drag(from, to);
        Wait(0.5);
        EXPECT_EQ(piece->CachedPosition(), to) << "from " << from.ToString();
    }
}
TEST_F(TouchTest, APieceReturnsToItsCellAfterAShortDrag) {
    const auto start = hand->Middle(At(12, 12));
    hand->Down(start);
    hand->Move(start + Vec2{0.3f, 0});
    hand->Up();
    EXPECT_TRUE(piece->ActorView()->IsOutOfPlace());
    Wait(0.5);
    EXPECT_FALSE(piece->ActorView()->IsOutOfPlace());
    EXPECT_EQ(TypeAt(12, 12), A1);
}

TEST_F(TouchTest, ADroppedPieceCanBeDraggedAgainOnceItHasLanded) {
    hand->Drag(At(12, 12), At(15, 16));
    Wait(0.1);
    ASSERT_TRUE(Logic().IsLockedCell(At(15, 16)));
    hand->Down(hand->Middle(At(15, 16)));
    hand->Move(hand->Middle(At(15, 15)));
    EXPECT_TRUE(hand->CameraMove.IsLocked()) << "the board stays where it is";
    EXPECT_FALSE(board->GetComponent<BoardManipulatorComponent>()->IsDragging());
    Wait(0.5);
    hand->Move(hand->Middle(At(17, 15)) - Vec2{0, 0.5f});
    EXPECT_TRUE(board->GetComponent<BoardManipulatorComponent>()->IsDragging());
    hand->Up();
    Wait(0.5);
    EXPECT_EQ(TypeAt(17, 15), A1) << Picture();

    Logic().LockCell(At(17, 15), *board);
    hand->Down(hand->Middle(At(17, 15)));
    EXPECT_FALSE(hand->CameraMove.IsLocked()) << "other locked pieces let the board go along";
    hand->Up();
}

TEST_F(TouchTest, TheBoardStaysPlayableIfADraggedPieceIsRemoved) {
    struct Guide : Component<Guide>, IBoardTouchListener {
        bool waits = false;
        void OnPress() override { waits = true; }
        void OnRelease() override { waits = false; }
    };
    const auto* guide = board->Add<Guide>();
    hand->Down(hand->Middle(At(12, 12)));
    hand->Move(hand->Middle(At(14, 12)));
    Logic().RemovePieceAt(At(12, 12));
    Wait(0.3);
    hand->Move(hand->Middle(At(15, 12)));
    hand->Up();
    EXPECT_TRUE(Free());
    Wait(0.6);
    EXPECT_FALSE(guide->waits) << "lessons would, for a finger that has gone";
    Put(B1, 12, 12);
    board->GetComponent<BoardRenderer>()->PerformAnimations();
    hand->Drag(At(12, 12), At(13, 13));
    Wait(0.3);
    EXPECT_EQ(TypeAt(13, 13), B1) << Picture();
}

TEST_F(TouchTest, TappingAPieceCallsItsReactionAndTappingGroundClosesPanels) {
    struct Reaction : TouchReactionComponent {
        int taps = 0;
        bool Touch(BoardPosition) override { return ++taps < 2; }
    };
    const auto reaction = piece->Add<Reaction>();
    const auto listener = New<Listener>();
    listener->Hear<ClosePieceUI>(*board, "close");
    hand->Tap(At(12, 12));
    hand->Tap(At(12, 12));
    EXPECT_EQ(reaction->taps, 2);
    EXPECT_THAT(listener->told, ElementsAre()) << "also where the piece refuses";
    hand->Tap(At(15, 15));
    EXPECT_THAT(listener->told, ElementsAre("close"));
}

TEST(Reached, TheHintForAPieceOutOfReachShowsTheCheapestWayToIt) {
    // The player taps a piece that is closed in: on its left by an expensive tree, on its right by two cheap ones in a
    // row. The hint must name the cheap tree that can be reached first.
    struct Guide : Component<Guide>, IBoardTouchListener {
        std::map<int, int> prices{{14, 50}, {16, 5}, {17, 6}};
        Handle<Piece> clear_first;
        std::optional<int> PriceToClear(const Piece& obstacle) const override {
            if (obstacle.PieceType() != OB1_A) return {};
            return prices.at(obstacle.CachedPosition().X);
        }
        void OnOutOfReach(Piece&, Handle<Piece> first) override { clear_first = first; }
    };
    TestBoard test((PieceType::Init(), Builders()));
    test.Water(10, 10, 12, 3);
    // Water in row 11. Row 12 stays free and leads to the trees on the right.
    for (const int x : {14, 15, 16, 17}) test.Put(Empty, x, 11);
    for (const int x : {14, 16, 17}) test.Put(OB1_A, x, 10);
    test.Put(A1, 15, 10);
    const auto guide = test.board->Add<Guide>();
    test.Open();
    test.hand->Tap(test.At(15, 10));
    ASSERT_TRUE(guide->clear_first) << test.Picture();
    EXPECT_EQ(guide->clear_first->CachedPosition(), test.At(17, 10));
}
}  // namespace
