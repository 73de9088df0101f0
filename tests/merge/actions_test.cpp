// Tests the actions by which features change the board: single pieces, groups of pieces, and callbacks.
#include <gtest/gtest.h>
#include "board/piece_flyer.h"
#include "merge/basic_actions.h"
#include "merge/drops.h"
#include "merge/group_actions.h"
#include "support/test_board.h"

namespace {
using PieceType::A1, PieceType::A2, PieceType::B1, PieceType::C1;

struct Actions : testing::Test, TestBoard {
    void Lawn(int width, int height) const {
        Water(10, 10, width, height), Open();
        // The board does no steps before the first action is queued.
        board->ActionExecutor()->AddAction(New<CallbackAction>(Later<BoardController&>()));
    }
    bool Do(const std::shared_ptr<IBoardAction>& action) const {
        return board->ActionExecutor()->PerformAction(action);
    }
    int Of(int type) const {  // The number of cells with this type.
        int count = 0;
        for (const auto& p : BoardPosition::GetRect(At(0, 0), 40, 40)) count += TypeAt(p.X, p.Y) == type;
        return count;
    }
    void ExpectNoLocks() const {
        for (const auto& p : BoardPosition::GetRect(At(10, 10), 6, 6))
            EXPECT_FALSE(TypeAt(p.X, p.Y) != PieceType::Empty && Logic().IsLockedCell(p)) << Picture();
    }
};
}  // namespace

TEST_F(Actions, CallbacksCanBeDelayedAndCancelled) {
    Lawn(3, 3);
    std::string heard;
    const auto call = [&](char name, double delay) {
        return New<CallbackAction>(Always{[&heard, name](BoardController&) { heard += name; }}, delay);
    };
    const auto later = call('b', 0.5), never = call('c', 0.5), too_late = call('d', -1);
    too_late->CancelAction();
    for (const auto& action : {call('a', -1), later, never, too_late}) EXPECT_TRUE(Do(action));
    EXPECT_EQ(heard, "a");
    never->CancelAction();
    for (int i = 0; i < 4; ++i) Frame::Step(0.2);
    EXPECT_EQ(heard, "ab");
}

TEST_F(Actions, NewPiecesNeedAFreeCellAndCanMerge) {
    Lawn(4, 3);
    Put(A1, 10, 10), Put(A1, 11, 10);
    int refused = 0;
    for (const auto& cell : {At(10, 10), At(-1, 10), At(20, 20)}) {
        const auto spawn = New<SpawnPieceAtAction>(B1, cell);
        spawn->OnFailedAction = [&] { ++refused; };
        EXPECT_FALSE(Do(spawn));
    }
    EXPECT_EQ(refused, 3);
    const auto spawn = New<SpawnPieceAtAction>(A1, At(12, 10));
    spawn->IsCheckMatch = true;
    EXPECT_TRUE(Do(spawn));
    EXPECT_TRUE(Logic().IsLockedCell(At(12, 10)));
    PlayerHand::Watch();
    EXPECT_EQ(TypeAt(12, 10), A2) << Picture();

    std::vector<BoardPosition> told;
    const auto several = New<SpawnPiecesAction>(std::vector<int>{C1, A1, B1}, At(11, 12));
    several->OnSuccessEvent = [&](auto& cells) { told = cells; };
    EXPECT_TRUE(Do(several));
    PlayerHand::Watch();
    EXPECT_EQ(TypeAt(11, 12), C1) << "the highest one on the cell itself\n" << Picture();
    EXPECT_TRUE(told.size() == 3 && told.back() == At(11, 12));
    ExpectNoLocks();
}

TEST_F(Actions, FillingCellsCompletesOnceEvenIfSomeAreOccupied) {
    Lawn(3, 3);
    Put(B1, 11, 11);
    int ends = 0;
    const auto fill = New<FillBoardAction>(A1, std::vector{At(10, 10), At(11, 11), At(12, 12)});
    fill->OnComplete = [&](BoardController&) { ++ends; };
    EXPECT_TRUE(Do(fill));
    PlayerHand::Watch();
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(Of(A1) == 2 && Of(B1) == 1) << Picture();
}

TEST_F(Actions, AGroupOfPiecesAppearsAndDisappearsTogether) {
    Lawn(4, 3);
    Put(C1, 10, 10);
    std::string heard;
    const auto group = New<CreateGroupPieces>();
    group->Pieces = {{At(10, 10), A1}, {At(11, 10), A1}, {At(12, 10), B1}};
    group->LogicCallback = [&](auto& placed) {
        EXPECT_TRUE(Logic().PieceFlyer()->Locker.IsLocked() == false && placed.size() == 2);
        placed.erase(At(12, 10));
    };
    group->OnSuccessEvent = [&] { heard += "shown "; };
    EXPECT_TRUE(Do(group));
    EXPECT_TRUE(Logic().IsLockedCell(At(12, 10))) << "also what was taken out of the group";
    PlayerHand::Watch();
    ExpectNoLocks();

    const auto collapse = New<CollapsePieceToAction>();
    collapse->Positions = {At(11, 10), At(12, 10)};
    collapse->To = At(11, 10);
    collapse->OnCompleteAction = New<CallbackAction>(Always{[&](BoardController&) { heard += "next"; }});
    collapse->OnComplete = [&] { heard += "gone "; };
    EXPECT_TRUE(Do(collapse));
    EXPECT_TRUE(Logic().IsEmpty(At(12, 10)) && Logic().IsLockedCell(At(12, 10)));
    PlayerHand::Watch();
    EXPECT_EQ(heard, "shown gone next");
    ExpectNoLocks();
    EXPECT_FALSE(Do(New<CollapsePieceToAction>()));
}

TEST_F(Actions, DroppingAPieceThatIsGoneDoesNothing) {
    Lawn(3, 3);
    EXPECT_FALSE(Do(NewDrop(At(10, 10), At(11, 11))));
}
