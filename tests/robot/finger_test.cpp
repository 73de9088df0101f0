// Touches on the running game: thumbs that slip during a tap, two fingers at once, long frames, and pieces that hide
// each other.
#include <gtest/gtest.h>
#include "board/board_actions.h"
#include "board/first_board.h"
#include "board/pathfind_locker.h"
#include "board/piece_positions_cache.h"
#include "economy/currency_helper.h"
#include "engine/app/application.h"
#include "engine/draw/sprites.h"
#include "engine/scene/tween.h"
#include "engine/system/resources.h"
#include "engine/ui/label.h"
#include "fields/mists_data_manager.h"
#include "merge/board_manipulator.h"
#include "merge/drops.h"
#include "pieces/touch_reaction.h"
#include "progress/codex.h"
#include "progress/levels.h"
#include "quests/quests_data_manager.h"
#include "robot/hand.h"
#include "support/lessons.h"
#include "tutorial/hints/task_hints.h"
#include "ui/hint_line.h"
#include "views/hint_arrow.h"
#include "views/open_question.h"
#include "views/ui_board_view.h"
#include "views/view_definition.h"
#include "world/life.h"
#include "world/neighbours/islands_for_sale.h"
#include "world/rewards_store.h"
#include "world/wonders/upgradeable.h"

namespace {
using namespace PieceType;

// Makes protected functions of ScreenHand public.
struct On : ScreenHand {
    using ScreenHand::Definition, ScreenHand::Lift, ScreenHand::Middle, ScreenHand::Move, ScreenHand::Pixel,
        ScreenHand::Press;
};

// Loads the real pictures, because their outlines decide which piece a finger touches.
struct OnTheIsland : testing::Test {
    OnTheIsland() {
        Drawing::Open(std::make_unique<CountingDevice>());
        Sprites::Load(Resources::Find("pictures/pictures.tsv")->parent_path());
        TutorialDataManager::IsEnabled = false;
    }
    ~OnTheIsland() override {
        Touch::CancelAll();
        EndGame();
        Sprites::Clear();
        Drawing::device.reset();
    }
    static void Open(const Placed& pieces, BoardPosition looks_at) {
        OpenGame(TaughtPlayer{.Pieces = pieces}.Profile());
        Pass(2);
        Camera().SetPosition(On::Middle(looks_at));
        Pass(0.5);
    }
    static void Pass(double seconds) {
        for (; seconds > 1e-6; seconds -= 1 / 60.0) Frame::Step(1 / 60.0);
    }
    static void Drag(BoardPosition from, BoardPosition to) { New<ScreenHand>()->Drag(from, to, 4); }
    static BoardCamera& Camera() { return dynamic_cast<BoardCamera&>(*On::Definition().ViewCamera); }
    static Handle<Piece> At(BoardPosition cell) {
        return BoardService::Current()->FirstBoard()->BoardLogic()->GetPieceAt(cell);
    }
    static std::size_t Count(int type) {
        return BoardService::Current()
            ->FirstBoard()
            ->BoardLogic()
            ->PositionsCache()
            ->GetPiecePositionsByType(type)
            .size();
    }
    static Vec2 PictureMiddle(BoardPosition cell) {  // In pixels.
        return On::Pixel(On::Middle(cell) + At(cell)->ActorView()->Outline().At({0.5F, 0.5F}));
    }
    static bool OffersWork(BoardPosition mine) {  // True if the bubble that offers a step of work is open.
        const auto panel = ViewDefinitionComponent::Of(*At(mine)).GetView<UIBoardView>(ViewType::ObstacleBubble);
        return panel && panel->IsShow();
    }
    static std::size_t Lines() {  // Number of messages from HintLine on the screen.
        const auto window = UIService::Current()->GetShowed("MessageSetWindow");
        return window->Owner()->Parent()->Parent()->AllBelow<Label>().size();
    }
    static void TapTheLawn() { TapAt(On::Pixel(On::Middle({25, 11, 1}))); }
    static void TapAt(Vec2 pixel) {
        Thumb::Down(0, pixel);
        Pass(0.05);
        Thumb::Roll(0);
        Pass(0.05);
    }
};

TEST_F(OnTheIsland, ARollingThumbTapsThePieceItFirstTouched) {
    const BoardPosition mine{23, 14, 1};
    Open({{MN_A1, {mine}}, {A1, {{22, 14, 1}, {25, 14, 1}, {23, 13, 1}, {23, 16, 1}}}}, mine);
    Touch::Wheel(Drawing::screen * 0.5, -30);
    Pass(1);
    const Vec2 looks_at = Camera().ToWorld(Drawing::screen * 0.5);
    for (int tap = 0; tap < 12; ++tap) {
        TapAt(PictureMiddle(mine));
        Pass(0.5);
        EXPECT_TRUE(OffersWork(mine)) << tap;
        EXPECT_TRUE(BoardPart<OpenQuestion>()->IsThere());
        TapTheLawn();
        Pass(0.5);
        EXPECT_FALSE(OffersWork(mine)) << tap;
        EXPECT_FALSE(BoardPart<OpenQuestion>()->IsThere());
    }
    EXPECT_LT((Camera().ToWorld(Drawing::screen * 0.5) - looks_at).Length(), 0.01F)
        << "the taps must not move the camera";
}

// A long press is no tap. The next tap must not count for the piece that was pressed, wherever it comes down.
TEST_F(OnTheIsland, ATapThatBeginsWhileTouchesAreLockedDoesntReachThePiecePressedBefore) {
    const BoardPosition mine{23, 14, 1};
    Open({{MN_A1, {mine}}}, mine);
    Thumb::Down(0, PictureMiddle(mine));
    Pass(1);
    Thumb::Up(0);
    Pass(0.5);
    const auto animation = New<Object>();
    Camera().Touches.Lock(*animation);
    Thumb::Down(0, On::Pixel(On::Middle({25, 11, 1})));
    Pass(0.05);
    Camera().Touches.Unlock(*animation);
    Thumb::Up(0);
    Pass(0.5);
    EXPECT_FALSE(OffersWork(mine));
    TapAt(PictureMiddle(mine));
    Pass(0.5);
    EXPECT_TRUE(OffersWork(mine));
}

TEST_F(OnTheIsland, AFullWonderDoesntTakeAHouseDroppedBehindIt) {
    const BoardPosition wonder{23, 14, 1}, behind{23, 16, 1};
    Open({{AM, {wonder}}, {A8, {{21, 12, 1}}}}, wonder);
    At(wonder)->GetComponent<UpgradeablePieceComponent>()->AddPoints(100000, false);
    Drag({21, 12, 1}, behind);
    Pass(2);
    ASSERT_TRUE(At(behind));
    // A drop on the wonder's own cell is still accepted.
    Drag(behind, wonder);
    Pass(2);
    EXPECT_EQ(Count(A8), 0U);
}

TEST_F(OnTheIsland, ADoubleTapOnAMineSpendsNoEnergy) {
    const BoardPosition mine{23, 14, 1};
    Open({{MN_A1, {mine}}}, mine);
    for (const float height : {0.5F, 0.65F, 0.7F, 0.75F, 0.8F, 0.85F}) {
        Camera().SetPosition(On::Middle(mine) + Vec2{0, (0.5F - height) * 2 * Camera().Zoom()});
        Pass(0.5);
        const auto energy = CurrencyHelper::Balance("Energy");
        for (const double pause : {0.05, 0.1, 0.2, 0.3}) {
            TapAt(PictureMiddle(mine));
            Pass(pause);
            TapAt(PictureMiddle(mine));
            Pass(1);
            EXPECT_EQ(CurrencyHelper::Balance("Energy"), energy)
                << "second tap after " << pause << " s, height " << height;
            TapTheLawn();
            Pass(1);
        }
    }
}

// The bubble with the price may cover fruit that the bed has just thrown out. So right after a harvest, the bubble must
// ignore touches for a moment, also if frames are long.
TEST_F(OnTheIsland, ThePriceButtonIgnoresTapsForAMomentAfterAHarvest) {
    const BoardPosition bed{23, 14, 1};
    const struct {
        // `since`: seconds between the harvest and the tap that opens the bubble. `seen`: seconds for which the bubble
        // is visible before the player taps the price. `frame`: length of a frame.
        int since;
        double seen, frame;
        bool pays;
    } kTaps[] = {{1, 1.0, 1 / 60.0, false},
                 {1, 1.4, 1 / 60.0, true},
                 {12, 0.6, 1 / 60.0, true},
                 {1, 1.0, 1.0, false},
                 {1, 2.0, 1.0, true}};
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    for (const auto& [since, seen, frame, pays] : kTaps) {
        SCOPED_TRACE(testing::Message() << "bubble opened " << since << " s after the harvest, price tapped after "
                                        << seen << " s, frames of " << frame << " s");
        Open({{PR_C4, {bed}}}, bed);
        CurrencyHelper::Grant({{"Crystals", 50}});
        TapAt(PictureMiddle(bed));
        Pass(1);
        DeviceClock::Step(TimeSpan::Of(since));
        const auto rest = At(bed)->GetComponent<WorkplaceLifeComponent>()->TimerCooldown;
        ASSERT_TRUE(rest->IsStarted);
        Frame::Step(frame);
        Thumb::Down(0, PictureMiddle(bed));
        Thumb::Up(0);
        Frame::Step(frame);  // The bubble is visible from now on.
        const auto question = ViewDefinitionComponent::Of(*At(bed)).GetView<UIBoardView>(ViewType::HarvestBubble);
        ASSERT_TRUE(question && question->IsShow());
        for (double left = seen; left > 1e-6; left -= frame) Frame::Step(frame);
        const auto& price = *question->Owner()->Find("canvas/#panel/buttonAccept")->box;
        // Near the side of the button, where fruit may lie.
        const Vec2 there = On::Pixel(price.InWorld({0.9F, 0.6F}).Flat());
        Thumb::Down(0, there);
        Thumb::Up(0, there);
        EXPECT_EQ(rest->IsStarted, !pays);
    }
    DeviceClock::Release();
}

TEST_F(OnTheIsland, ATouchNearTheRaccoonSelectsHimUnlessAnotherPieceShowsThere) {
    const BoardPosition raccoon{23, 14, 1};
    for (const auto beside : {raccoon.BottomLeft(), raccoon.TopLeft(), raccoon.Up().Up(), raccoon.Left().Left()}) {
        SCOPED_TRACE(beside.ToString());
        Open({{Enemy1, {raccoon}}, {CH1_TR, {raccoon.Down()}}, {CH3_A, {beside}}}, raccoon);
        // Counts the points in the raccoon's cells where the chest is visible.
        int chest_points = 0;
        for (const auto& kept : raccoon.Neighbors())
            for (int i = 0; i < 100; ++i) {
                const Vec2 there =
                    On::Middle(kept) + Vec2{static_cast<float>(i % 10 - 5), static_cast<float>(i / 10 - 5)} * 0.1F;
                if (On::Definition().GetSectorPosition(there).SetZ(BoardLayer::Piece) != kept) continue;
                const auto chest = At(beside)->ActorView(), him = At(raccoon)->ActorView();
                const bool is_chest = chest->BodyCovers(there) && !him->BodyCovers(there);
                chest_points += is_chest;
                Thumb::Down(0, On::Pixel(there));
                EXPECT_EQ(FirstBoard()->GetComponent<BoardManipulatorComponent>()->GetSelectedBoardElementView(),
                          is_chest ? chest : him)
                    << kept.ToString() << ", " << i;
                Touch::CancelAll();
            }
        EXPECT_GT(chest_points, 0);
    }
    TapAt(On::Pixel(On::Middle(raccoon.Down())));
    Pass(0.5);
    const auto panel = ViewDefinitionComponent::Of(*At(raccoon)).GetView<UIBoardView>(ViewType::Bubble);
    EXPECT_TRUE(panel && panel->IsShow());

    const BoardPosition at_the_fog{15, 16, 1};
    Open({{Enemy1, {at_the_fog}}}, at_the_fog);
    for (const double height : {-0.3, 0.0, 0.3}) {
        Thumb::Down(0, On::Pixel(On::Middle(at_the_fog.Left()) + Vec2{0, static_cast<float>(height)}));
        EXPECT_EQ(FirstBoard()->GetComponent<BoardManipulatorComponent>()->GetSelectedBoardElementView(),
                  At(at_the_fog)->ActorView())
            << height;
        Touch::CancelAll();
    }
}

TEST_F(OnTheIsland, TheBackKeyClosesABubbleOrCancelsADragBeforeItOffersToQuit) {
    const BoardPosition mine{23, 14, 1};
    const BoardPosition crumb{23, 11, 1};
    Open({{MN_A1, {mine}}, {A1, {crumb}}}, mine);
    TapAt(PictureMiddle(mine));
    Pass(1);
    ASSERT_TRUE(OffersWork(mine));
    Application::OnBack();
    Pass(1);
    EXPECT_FALSE(OffersWork(mine));
    EXPECT_FALSE(UIService::Current()->IsAnyOpen());
    On::Press(On::Middle(crumb));
    On::Move(0, On::Middle(crumb.Left().Left()));
    Application::OnBack();
    Pass(1);
    EXPECT_TRUE(At(crumb)) << "the dragged piece must return to its cell";
    EXPECT_FALSE(UIService::Current()->IsAnyOpen());
    Application::OnBack();
    EXPECT_TRUE(UIService::Current()->IsAnyOpen());
}

TEST_F(OnTheIsland, TappingAPieceHidesTheHintLine) {
    const BoardPosition mine{23, 14, 1};
    Open({{MN_A1, {mine}}}, mine);
    HintLine::AddError("Three make one");
    ASSERT_EQ(Lines(), 1U);
    TapAt(PictureMiddle(mine));
    EXPECT_EQ(Lines(), 0U);
}

TEST_F(OnTheIsland, ATapShowsWhatAPieceIsForOrWhyItCantBeReached) {
    const BoardPosition crumb{23, 11, 1}, shut{23, 14, 1};
    Open({{A1, {crumb, shut}}, {OB1_A, {shut.Left(), shut.Right(), shut.Up(), shut.Down()}}}, shut);
    ASSERT_FALSE(FirstBoard()->PathfindLocker()->HasPath(*At(shut)));
    for (const auto& piece : {crumb, shut}) {
        TapAt(PictureMiddle(piece));
        EXPECT_EQ(Lines(), 1U);
        TapTheLawn();
        EXPECT_EQ(Lines(), 0U);
    }
}

TEST_F(OnTheIsland, TappingFogDuringALessonShowsNoHint) {
    LessonIsland::Of(8).Open();  // The lesson about the market, which darkens the board.
    Pass(3);
    TutorialDataManager::IsEnabled = false;
    const auto fog = FirstBoard()->BoardLogic()->PositionsCache()->GetPiecePositionsByType(Fog).front();
    Camera().SetPosition(On::Middle(fog) - Vec2{0, 5});  // Shows the fog above the princess's message.
    Pass(0.1);
    ASSERT_FALSE(Touch::OverUi(On::Pixel(On::Middle(fog))));
    TapAt(On::Pixel(On::Middle(fog)));
    EXPECT_EQ(Lines(), 0U);
    At(fog)->GetComponent<TouchReactionComponent>()->Touch(fog);
    EXPECT_EQ(Lines(), 1U) << "without the lesson, a touched fog must explain itself";
}

TEST_F(OnTheIsland, ADraggedPieceReturnsWhenASecondFingerOpensAWindow) {
    const BoardPosition home{23, 14, 1};
    Open({{A1, {home}}}, home);
    Thumb::Down(0, PictureMiddle(home));
    Pass(0.05);
    Thumb::Move(0, On::Pixel(On::Middle({25, 16, 1})));
    Pass(0.2);
    auto& hand = *BoardService::Current()->FirstBoard()->GetComponent<BoardManipulatorComponent>();
    ASSERT_TRUE(hand.IsDragging());
    const auto& stall =
        *UIService::Current()->GetShowed("MainWindow")->Owner()->Find("bottomButtonsCanvasGroups/shopBaseButton")->box;
    const Vec2 button = Touch::CameraOf(*stall.Owner())->ToScreen(stall.InWorld({0.5F, 0.5F}).Flat());
    Thumb::Down(1, button);
    for (const float way : {20.0F, 40.0F}) {  // The first finger goes on dragging.
        Thumb::Move(0, On::Pixel(On::Middle({25, 16, 1})) + Vec2{way, 0});
        Pass(0.05);
    }
    EXPECT_TRUE(hand.IsDragging());
    Thumb::Up(1);
    Pass(1);
    ASSERT_TRUE(UIService::Current()->IsAnyOpen());
    EXPECT_FALSE(hand.IsDragging());
    EXPECT_FALSE(At(home)->ActorView()->IsOutOfPlace());
    Thumb::Up(0);
    Pass(0.5);
    EXPECT_TRUE(At(home));
}

// Some or all of the touch events arrive in one long frame. `frames`: each bit stands for an event that gets a frame of
// its own.
TEST_F(OnTheIsland, AQuickFlickDropsThePieceEvenWithinOneFrame) {
    const BoardPosition from{25, 15, 1}, to{23, 14, 1};
    for (const int frames : {0b111, 0b011, 0b001, 0b000}) {
        Open({{A1, {{22, 14, 1}, to, from}}}, to);
        const Vec2 start = PictureMiddle(from), end = PictureMiddle(to);
        Thumb::Down(0, start);
        if (frames & 1) Pass(1 / 60.0);
        Thumb::Move(0, (start + end) * 0.5);
        if (frames & 2) Pass(1 / 60.0);
        Thumb::Move(0, end);
        if (frames & 4) Pass(1 / 60.0);
        Thumb::Up(0, end);
        Frame::Step(0.1);
        Pass(3);
        EXPECT_EQ(Count(A2), 1U) << frames;
    }
}

TEST_F(OnTheIsland, ASwipeMovesTheBoardEquallyFarEvenWithLongFrames) {
    Open({}, {23, 14, 1});
    const Vec2 looks_at = Camera().ToWorld(Drawing::screen * 0.5), start = Drawing::screen * 0.5;
    // Moves the finger every 10 ms. The movements between `hitch_from` and `hitch_to` arrive in one long frame. Returns
    // how far the board has moved, in pixels.
    const auto swipe = [&](int hitch_from, int hitch_to) {
        Camera().SetPosition(looks_at);
        Pass(0.5);
        const Vec2 before = Camera().ToScreen(looks_at);
        Thumb::Down(0, start);
        Pass(1 / 60.0);
        for (int i = 1; i <= 25; ++i) {
            Thumb::ahead += 0.01;
            Thumb::Move(0, start - Vec2{10.0F * static_cast<float>(i), 0});
            if (i > hitch_from && i < hitch_to) continue;
            const double cut = std::min(Thumb::ahead, 0.1);
            Frame::Step(cut);
            Thumb::ahead -= cut;
        }
        Thumb::Up(0);
        Thumb::ahead = 0;
        Pass(3);
        return before.x - Camera().ToScreen(looks_at).x;
    };
    const float even = swipe(30, 30);
    EXPECT_GT(even, 300);
    for (const auto& [from, to] : {std::pair(0, 25), {5, 25}, {15, 25}, {10, 20}, {0, 30}, {10, 30}})
        EXPECT_NEAR(swipe(from, to), even, 40) << "no frames between moves " << from << " and " << to;
}

// The player holds a piece over two others, and these lean towards it. But then the player drops it elsewhere, and
// picks up one of the two while that is still leaning back.
TEST_F(OnTheIsland, APieceDraggedWhileItLeansStandsStraightAfterwards) {
    const BoardPosition leaning{23, 14, 1}, dragged{25, 14, 1}, aside{25, 15, 1}, there{23, 15, 1};
    for (const int wait : {1, 6, 12}) {
        Open({{A1, {{22, 14, 1}, leaning, dragged}}}, leaning);
        const auto body = [](BoardPosition cell) {
            return At(cell)->ActorView()->Owner()->Find("View")->Position().Flat();
        };
        const Vec2 home = body(leaning);
        On::Press(On::Middle(dragged));
        for (int i = 0; i < 22; ++i) On::Move(0, On::Middle({22, 14, 1}) - Hand::kAboveFinger);
        ASSERT_GT((body(leaning) - home).Length(), 0.01F);
        On::Move(0, On::Middle(aside) - Hand::kAboveFinger);
        On::Lift(0);
        Pass(wait / 60.0);
        On::Press(On::Middle(leaning));
        On::Move(0, On::Middle(there) - Hand::kAboveFinger);
        Pass(0.3);
        On::Lift(0);
        Pass(3);
        ASSERT_TRUE(At(there)) << wait;
        EXPECT_LT((body(there) - home).Length(), 0.01F) << wait;
    }
}

TEST_F(OnTheIsland, APieceTappedRightAfterItsMergeKeepsItsZOrder) {
    const BoardPosition to{23, 14, 1};
    for (const double wait : {0.0, 0.1, 0.2, 0.3}) {
        Open({{A1, {{22, 14, 1}, to, {25, 15, 1}}}}, to);
        Drag({25, 15, 1}, to);
        for (int i = 0; i < 300 && (!At(to) || At(to)->PieceType() != A2 || !At(to)->ActorView()); ++i) Pass(1 / 60.0);
        while (BoardService::Current()->FirstBoard()->BoardLogic()->IsLockedCell(to)) Pass(1 / 60.0);
        Pass(wait);
        TapAt(PictureMiddle(to));
        Pass(2);
        const auto view = At(to)->ActorView();
        EXPECT_EQ(view->Owner()->Get<SortingGroup>()->SortingOrder(), view->GetLayerIndexBy(to)) << wait;
    }
}

// The next drop or tap comes while the merge is still shown, which takes a second.
TEST_F(OnTheIsland, ANewlyMergedPieceAcceptsDropsAndTapsAtOnce) {
    const BoardPosition left{22, 14, 1}, to{23, 14, 1}, last{23, 17, 1}, beside{24, 14, 1}, next{25, 12, 1};
    for (const double since : {0.1, 0.35, 0.6})
        for (const auto& target : {to, beside}) {
            Open({{A1, {left, to, last}}, {A2, {beside, next}}}, to);
            Drag(last, to);
            Pass(since);
            Drag(next, target);
            Pass(3);
            EXPECT_EQ(Count(A3), 1U) << "dropped after " << since << " s on " << target.ToString();
        }
    for (const int frames : {18, 19, 20}) {  // The game checks every third frame whether a tapped piece has landed.
        Open({{Soft1, {left, to, last}}, {B1, {next}}}, to);
        Drag(last, to);
        Pass(frames / 60.0);
        TapAt(On::Pixel(On::Middle(to)));
        EXPECT_TRUE(At(to));
        Drag(next, to);
        Pass(3);
        EXPECT_EQ(Count(Soft2), 0U) << "the tap must have collected the coins";
        EXPECT_EQ(Count(B1), 1U);
    }
    Open({{A3, {left, to, last}}, {Boost_WR, {next}}}, to);
    Drag(last, to);
    Pass(0.3);
    Drag(next, to);
    Pass(3);
    EXPECT_FALSE(At(next)) << "the red-cap must be used";
}

// From the moment of the merge on, a tap on the picture of the new piece must not collect the coins behind it.
TEST_F(OnTheIsland, ATapOnANewlyMergedPieceDoesntReachThePiecesBehindIt) {
    const BoardPosition left{22, 14, 1}, to{23, 14, 1}, last{23, 11, 1};
    const Cells behind{{22, 15, 1}, {22, 16, 1}, {23, 15, 1}, {23, 16, 1}};
    for (double since = 0.05; since < 0.9; since += 0.1) {
        SCOPED_TRACE(testing::Message() << "tapped " << since << " s after the merge");
        Open({{A6, {left, to, last}}, {Soft3, behind}}, to);
        const Vec2 roof = On::Middle(to) + At(to)->ActorView()->Outline().At({0.5F, 0.75F});
        Drag(last, to);
        Pass(since);
        TapAt(On::Pixel(roof));
        Pass(2);
        for (const auto& cell : behind) EXPECT_TRUE(At(cell)) << cell.ToString();
    }
}

TEST_F(OnTheIsland, APieceDroppedOnThePictureOfANewlyMergedOneMergesWithIt) {
    const BoardPosition left{22, 14, 1}, to{23, 14, 1}, last{23, 11, 1}, next{26, 12, 1};
    for (double since = 0.05; since < 0.9; since += 0.2) {
        Open({{Soft4, {left, to, last}}, {Soft5, {to.Right(), next}}, {B1, {to.TopLeft()}}}, to);
        const Vec2 top = On::Middle(to) + At(to.Right())->ActorView()->Outline().At({0.5F, 0.75F});
        Drag(last, to);
        Pass(since);
        Thumb::Down(0, PictureMiddle(next));
        Pass(0.05);
        Thumb::Move(0, On::Pixel(top));
        Pass(0.05);
        Thumb::Up(0);
        Pass(3);
        EXPECT_EQ(Count(Soft6), 1U) << "dropped " << since << " s after the merge";
    }
}

TEST_F(OnTheIsland, ANewlyMergedPieceCanBeFlickedAwayAtOnce) {
    const BoardPosition left{22, 14, 1}, to{23, 14, 1}, last{23, 17, 1}, away{26, 13, 1};
    for (const int piece : {A1, A2})  // Merging A2 makes a building site that is finished at once.
        for (const double since : {0.05, 0.3, 0.6}) {
            Open({{piece, {left, to, last}}}, to);
            Drag(last, to);
            Pass(since);
            Drag(to, away);
            Pass(2);
            EXPECT_TRUE(At(away) && !At(to)) << "flicked " << since << " s after the merge";
        }
}

// The flick ends on the middle of another piece's picture. It must have the same effect as a slow drag to that piece.
TEST_F(OnTheIsland, ANewlyMergedPieceCanBeFlickedOntoAnotherPiece) {
    const BoardPosition left{22, 14, 1}, to{23, 14, 1}, last{23, 17, 1}, there{26, 13, 1};
    const auto flick = [&](double since, BoardPosition at) {
        Drag(last, to);
        Pass(since);
        Thumb::Down(0, On::Pixel(On::Middle(to)));
        Pass(0.05);
        Thumb::Move(0, PictureMiddle(at));
        Pass(0.05);
        Thumb::Up(0);
        Pass(4);
    };
    for (const double since : {0.05, 0.3, 0.6}) {
        Open({{Soft3, {left, to, last}}, {Soft4, {there, there.Right()}}}, to);
        flick(since, there);
        EXPECT_EQ(Count(Soft5), 1U) << "coins, flicked after " << since << " s";
        Open({{A2, {left, to, last}}, {A3, {there, there.Right()}}}, to);
        flick(since, there);
        EXPECT_EQ(Count(A4Fake), 1U) << "houses, flicked after " << since << " s";
        Open({{Soft3, {left, to, last}}, {Soft4, {to.Up(), to.Down()}}}, to);
        flick(since, to.Up());
        EXPECT_EQ(Count(Soft5), 1U) << "coins between two others, flicked after " << since << " s";
        Open({{Boost_WR4, {left, to, last}}, {A5Fake, {there}}}, to);
        flick(since, there);
        EXPECT_EQ(Count(A5), 1U) << "red-cap, flicked after " << since << " s";
    }
}

TEST_F(OnTheIsland, TwoDropsBesideAPieceTheRaccoonGuardsDontBlockEachOther) {
    const BoardPosition kept{23, 14, 1}, left = kept.Left(), right = kept.Right(), grows = kept.Up(), last{25, 16, 1};
    Open({{Enemy1, {kept.Down()}},
          {A2, {left.Left(), left, kept, right, right.Right()}},
          {A1, {grows, grows.Up(), last}}},
         kept);
    Drag(last, grows);
    Drag(left.Left(), left);
    Drag(right.Right(), right);
    Pass(3);
    EXPECT_FALSE(FirstBoard()->ActionExecutor()->AnythingWaits());
}

TEST_F(OnTheIsland, TwoPiecesThatSwapCellsDontBlockEachOther) {
    const BoardPosition grows{22, 14, 1}, beside = grows.Right(), last{25, 16, 1}, next{25, 12, 1};
    for (const bool at_once : {false, true}) {  // True: both drops are queued in the same frame.
        Open({{A1, {grows.Left(), grows, last}}, {A2, {beside, next}}}, grows);
        auto& queue = *FirstBoard()->ActionExecutor();
        Drag(last, grows);
        if (at_once) {
            queue.AddAction(NewDrop(next, beside));
            queue.AddAction(NewDrop(beside, next));
        } else {
            Drag(next, beside);
            Drag(beside, next);
        }
        Pass(3);
        EXPECT_FALSE(queue.AnythingWaits()) << "while a drop waits, the game isn't saved";
        EXPECT_EQ(Count(A3), 1U);
    }
}

TEST_F(OnTheIsland, TappingAMineThroughTheEdgeOfAPlinthSelectsTheMine) {
    const BoardPosition plinth{23, 13, 1}, mine{23, 15, 1};
    Open({{DMFake, {plinth}}, {MN_A1, {mine}}}, mine);
    const auto front = At(plinth)->ActorView(), view = At(mine)->ActorView();
    // Taps the plinth near the edge of its picture, at a point where the mine is behind. `height`: fraction of the
    // mine's picture. Returns false if there is no such point at this height.
    const auto tap_edge = [&](float height) {
        Vec2 at = On::Middle(mine) + view->Outline().At({0.95F, height});
        while (!(view->BodyCovers(at) && front->BodyCovers(at)) && at.x > On::Middle(mine).x - 3) at.x -= 0.05F;
        if (!view->BodyCovers(at)) return false;
        TapAt(On::Pixel(at - Vec2{0.1F, 0}));
        Pass(0.5);
        return true;
    };
    int row = 0;
    for (float height = 0.2F; height < 0.9F; height += 0.1F) {
        if (!tap_edge(height)) continue;
        ++row;
        EXPECT_TRUE(OffersWork(mine)) << height;
        TapTheLawn();
        Pass(0.5);
    }
    EXPECT_GT(row, 2);
    TapAt(On::Pixel(On::Middle(plinth) + front->Outline().At({0.5F, 0.3F})));
    Pass(0.5);
    EXPECT_FALSE(OffersWork(mine)) << "a tap on the middle of the plinth must not select the mine";
    UIService::Current()->GetTopWindow()->CloseNow();
    At(plinth)->GetComponent<UpgradeablePieceComponent>()->AddPoints(4, false);
    Pass(1);
    EXPECT_TRUE(tap_edge(0.2F));
    EXPECT_FALSE(OffersWork(mine)) << "the plinth waits for a builder, so the tap must select it";
}

TEST_F(OnTheIsland, TappingTheProgressBarOfAHiddenStumpSelectsTheStump) {
    const BoardPosition mine{23, 14, 1}, tree{22, 16, 1};
    DeviceClock::Hold(DateTime::Of(2026, 5, 1, 12));
    for (const int front : {MN_A, MN_A1, MN_A3, DM, DMFake}) {
        Open({{front, {mine}}, {OB3_A, {tree}}}, mine);
        SCOPED_TRACE(PieceType::Parse(front));
        const auto life = At(tree)->GetComponent<WorkplaceLifeComponent>();
        const auto work = [&] {
            ASSERT_TRUE(life->Work(false));
            DeviceClock::Step(TimeSpan::Of(5));
            Pass(0.5);
            life->Rewards->GetInBubble();
            Pass(2);
        };
        work();
        work();
        const auto bar = ViewDefinitionComponent::Of(*At(tree)).GetView<UIBoardView>(ViewType::ObstacleProgress);
        ASSERT_TRUE(bar && bar->IsShow());
        const Rect there = bar->Bounds();
        for (const Vec2 part : {Vec2{0.5F, 0.5F}, Vec2{0.1F, 0.5F}, Vec2{0.9F, 0.5F}, Vec2{0.5F, 1.5F}}) {
            TapAt(On::Pixel(there.At(part)));
            Pass(0.5);
            EXPECT_TRUE(OffersWork(tree)) << part.x << ", " << part.y;
            TapTheLawn();
            Pass(0.5);
        }
        TapAt(PictureMiddle(mine));
        Pass(0.5);
        EXPECT_FALSE(OffersWork(tree)) << "a tap on the middle of the mine must not select the tree";
    }
    DeviceClock::Release();
}

TEST_F(OnTheIsland, TouchingAMineThatIsDroppingPiecesDoesntMoveThoseBehindIt) {
    const BoardPosition mine{23, 13, 1};
    const std::vector<BoardPosition> behind{{22, 15, 1}, {22, 16, 1}, {23, 15, 1}, {23, 16, 1}};
    Open({{MN_A1, {mine}}, {B1, behind}}, mine);
    const auto store = At(mine)->GetComponent<RewardsStoreComponent>();
    store->InitRewards(RewardsStoreComponent::Pieces{{A1, 3}});
    store->Drop(false);
    Pass(0.6);
    Thumb::Down(0, On::Pixel(On::Middle(mine) + At(mine)->ActorView()->Outline().At({0.5F, 0.8F})));
    Pass(0.05);
    Thumb::Move(0, On::Pixel(On::Middle({26, 14, 1})));
    Pass(0.1);
    Thumb::Up(0);
    Pass(2);
    for (const auto& cell : behind) EXPECT_TRUE(At(cell)) << cell.ToString();
}

TEST_F(OnTheIsland, APlinthKeepsItsColoursWhenItIsMoved) {
    const BoardPosition from{22, 14, 1}, to{25, 15, 1};
    Open({{AMFake, {from}}}, from);
    const auto colors = [](const Piece& piece) {
        std::vector<Color> all;
        for (auto* part : piece.ActorView()->Owner()->AllBelow<SpriteRenderer>(true)) all.push_back(part->GetColor());
        return all;
    };
    const auto plinth = At(from);
    const auto before = colors(*plinth);
    Drag(from, to);
    Pass(2);
    ASSERT_NE(plinth->CachedPosition(), from);
    EXPECT_EQ(colors(*plinth), before);
}

TEST_F(OnTheIsland, HousesDroppedOnAHouseLandBesideItAndMerge) {
    const BoardPosition first{23, 14, 1};
    Open({{A5, {first, {26, 16, 1}, {27, 12, 1}}}}, first);
    const auto onto = [](BoardPosition from, Vec2 pixel) {
        Thumb::Down(0, PictureMiddle(from));
        Pass(0.05);
        Thumb::Move(0, pixel);
        Pass(0.3);
        Thumb::Up(0, pixel);
        Pass(3);
    };
    const auto second = At({26, 16, 1});
    onto({26, 16, 1}, PictureMiddle(first));
    EXPECT_TRUE(second->CachedPosition().IsNeighbor(At(first) ? first : second->CachedPosition()));
    onto({27, 12, 1}, PictureMiddle(first));
    EXPECT_EQ(Count(A5), 0U);
}
// Two pieces touch only at a corner. A third one, dropped on the picture of one of them, must land beside both.
TEST_F(OnTheIsland, ADropThatConnectsTwoPiecesMergesAllThree) {
    const BoardPosition front{23, 14, 1}, behind{22, 15, 1};
    Open({{A5, {front, behind, {26, 16, 1}}}}, front);
    Thumb::Down(0, PictureMiddle({26, 16, 1}));
    Pass(0.05);
    Thumb::Move(0, PictureMiddle(front));
    Pass(0.3);
    Thumb::Up(0, PictureMiddle(front));
    Pass(3);
    EXPECT_EQ(Count(A5), 0U);
}

TEST_F(OnTheIsland, PiecesBesideATallBuildingCanBeTouched) {
    const BoardPosition tall{23, 14, 1};
    const std::vector<BoardPosition> beside{{22, 13, 1}, {22, 14, 1}, {22, 15, 1}, {23, 16, 1}, {24, 16, 1},
                                            {25, 16, 1}, {25, 15, 1}, {25, 13, 1}, {24, 13, 1}};
    for (const int building : {AM, BM, CM, DM, EM, DMFake}) {
        Open({{building, {tall}}, {PR_C3, beside}}, tall);
        auto& hand = *BoardService::Current()->FirstBoard()->GetComponent<BoardManipulatorComponent>();
        for (const auto& cell : beside) {
            if (!At(cell) || At(cell)->PieceType() != PR_C3) continue;
            const auto view = At(cell)->ActorView();
            int found = 0;
            for (int i = 0; i < 81; ++i) {
                const Vec2 part{static_cast<float>(i % 9 + 1) * 0.1F, static_cast<float>(i / 9 + 1) * 0.1F};
                Thumb::Down(0, On::Pixel(On::Middle(cell) + view->Outline().At(part)));
                found += hand.GetSelectedBoardElementView() == view;
                Touch::CancelAll();
            }
            EXPECT_GT(found, 5) << PieceType::Parse(building) << ", " << cell.ToString();
        }
    }
}

TEST_F(OnTheIsland, TappingAStarSelectsThePieceThatHasIt) {
    const BoardPosition starred{23, 14, 1};
    for (const int piece : {CH1_A, CH2_A, CH3_A, CH_NPC, A5Fake, A4, B3, AMFake}) {
        const int beside = PieceType::Is(piece, PieceTypeFilter::Multicellular) ? 25 : 24;
        std::vector<BoardPosition> before{{beside, 14, 1}, {beside, 15, 1}};
        for (int x = 22; x <= beside; ++x) before.push_back({x, 13, 1});
        // A3 is a tall piece, which hides others behind it.
        Open({{piece, {starred}}, {A3, before}}, starred);
        const auto star = ViewDefinitionComponent::Of(*At(starred)).AddView(ViewType::WarningEvent);
        star->Change(true);
        const auto& hand = *FirstBoard()->GetComponent<BoardManipulatorComponent>();
        for (int i = 0; i < 4; ++i) {  // The star floats up and down.
            Pass(0.6);
            Thumb::Down(0, On::Pixel(star->Owner()->GetBelow<Image>()->Owner()->WorldPosition().Flat()));
            EXPECT_EQ(hand.GetSelectedBoardElementView(), At(starred)->ActorView()) << PieceType::Parse(piece);
            Touch::CancelAll();
        }
    }
}

TEST_F(OnTheIsland, AStarDoesntBlockTouchesOnAPieceVisibleBehindIt) {
    const BoardPosition chest{23, 14, 1}, coin{22, 15, 1};
    for (const int piece : {CH1_A, CH2_A, CH3_A, CH_NPC}) {
        Open({{piece, {chest}}, {Soft1, {coin}}}, chest);
        const auto front = At(chest)->ActorView(), behind = At(coin)->ActorView();
        ViewDefinitionComponent::Of(*At(chest)).AddView(ViewType::WarningEvent)->Change(true);
        Pass(1);
        int under_star = 0;
        for (int i = 0; i < 100; ++i) {
            const Vec2 part{0.1F * static_cast<float>(i % 10), 0.1F * static_cast<float>(i / 10)};
            const Vec2 at = On::Middle(coin) + behind->Outline().At(part);
            if (!behind->BodyCovers(at) || front->BodyCovers(at)) continue;
            under_star += front->Covers(at);
            Thumb::Down(0, On::Pixel(at));
            EXPECT_EQ(FirstBoard()->GetComponent<BoardManipulatorComponent>()->GetSelectedBoardElementView(), behind)
                << PieceType::Parse(piece);
            Touch::CancelAll();
        }
        EXPECT_GT(under_star, 0) << PieceType::Parse(piece);
    }
}

TEST_F(OnTheIsland, TappingAStarInFrontOfFogSelectsTheStarsPiece) {
    const BoardPosition chest{15, 16, 1}, fog{14, 18, 1};
    Open({{CH3_A, {chest}}}, chest);
    const auto star = ViewDefinitionComponent::Of(*At(chest)).AddView(ViewType::WarningEvent);
    star->Change(true);
    Pass(1);
    const auto view = At(chest)->ActorView();
    const Vec2 at = star->Owner()->GetBelow<Image>()->Owner()->box->InWorld({0.6F, 0.9F}).Flat();
    ASSERT_TRUE(At(fog)->ActorView()->BodyCovers(at) && !view->BodyCovers(at));
    Thumb::Down(0, On::Pixel(at));
    EXPECT_EQ(FirstBoard()->GetComponent<BoardManipulatorComponent>()->GetSelectedBoardElementView(), view);
}

TEST_F(OnTheIsland, TappingSilverMistSelectsTheCellThatIsBeingCleared) {
    Open({{Mist, BoardPosition::GetRect({3, 17, 1}, 4, 5)}}, {4, 18, 1});
    for (const auto& mist : GameData<MistsDataManager>()->Mists()) {
        const auto cell = mist.Position.SetZ(BoardLayer::Piece);
        if (!At(cell)) continue;
        CurrencyHelper::Grant({{"MistMana", 1}});
        Camera().SetPosition(On::Middle(cell));
        Pass(0.1);
        Thumb::Down(0, On::Pixel(On::Middle(cell)));
        EXPECT_EQ(FirstBoard()->GetComponent<BoardManipulatorComponent>()->GetSelectedBoardElementView(),
                  At(cell)->ActorView())
            << mist.Uid;
        Touch::CancelAll();
        CurrencyHelper::Grant({{"MistMana", mist.Price.Amount - 1}});
        Pass(2);
    }
    EXPECT_EQ(Count(Mist), 0U);
}

TEST_F(OnTheIsland, TheCameraShowsABubbleEvenIfItsPieceIsHalfOffScreen) {
    const BoardPosition mine{23, 14, 1};
    Open({{MN_A1, {mine}}}, mine);
    const float half = (Camera().ToWorld(Drawing::screen) - Camera().ToWorld({})).x / 2;
    Camera().SetPosition(On::Middle(mine) + Vec2{half + 0.3F, 0});
    At(mine)->GetComponent<TouchReactionComponent>()->Touch(mine);
    Pass(1);
    ASSERT_TRUE(OffersWork(mine));
    const auto panel = ViewDefinitionComponent::Of(*At(mine)).GetView<UIBoardView>(ViewType::ObstacleBubble);
    EXPECT_GE(Camera().ToScreen(panel->Bounds().Low()).x, -1);
}

TEST_F(OnTheIsland, PiecesOnABoughtIslandCanBeTouchedBeforeItsBalloonIsGone) {
    Open({}, {6, 4, 1});
    const auto islands = BoardPart<IslandsForSale>();
    islands->SpawnPieces(0);
    Pass(4);
    islands->Open(0);
    Pass(0.2);
    for (const auto& cell : FirstBoard()->BoardLogic()->PositionsCache()->GetPiecePositionsByType(CH_NPC)) {
        Camera().SetPosition(On::Middle(cell));
        Pass(0.05);
        Thumb::Down(0, PictureMiddle(cell));
        EXPECT_EQ(FirstBoard()->GetComponent<BoardManipulatorComponent>()->GetSelectedBoardElementView(),
                  At(cell)->ActorView());
        Touch::CancelAll();
    }
}

TEST_F(OnTheIsland, AStarDoesntHideTheSignOnAChest) {
    const BoardPosition chest{23, 14, 1};
    for (const int piece : {CH1_A, CH2_A, CH3_A, CH_NPC, SN_CH1_B}) {
        Open({{piece, {chest}}}, chest);
        auto* picture = At(chest)->ActorView()->Owner();
        const Vec3 size = picture->Scale();
        // As when an event begins at the start of the game: the pieces haven't grown to their full size yet.
        picture->SetScale({0, 0, 0});
        const auto star = ViewDefinitionComponent::Of(*At(chest)).AddView(ViewType::WarningEvent);
        star->Change(true);
        picture->SetScale(size);
        Pass(1);
        const Vec2 sign = On::Middle(chest) + At(chest)->ActorView()->Outline().At({0.4F, 0.78F});
        const auto& box = *star->Owner()->GetBelow<Image>()->Owner()->box;
        EXPECT_GT(box.InWorld({0, 0}).x, sign.x) << PieceType::Parse(piece);
    }
}

TEST_F(OnTheIsland, HintArrowsPointToAPieceThatIsntHiddenBehindAnother) {
    const BoardPosition mine{23, 14, 1}, behind{22, 16, 1}, free{23, 13, 1};
    Open({{MN_A1, {mine}}, {A1, {behind, free}}}, mine);
    for (int i = 0; i < 8; ++i) {
        TaskHints::ShowPiece(A1, true);
        ASSERT_TRUE(HintArrowView::Of(*At(free)));
        ASSERT_FALSE(HintArrowView::Of(*At(behind)));
        HintArrowView::RemoveFrom(*At(free));
    }
}

TEST_F(OnTheIsland, NewQuestsBeginEvenIfThePlayerNeverPauses) {
    BoardPosition here{23, 14, 1}, there{25, 14, 1};
    Open({{A1, {here}}}, here);
    const auto codex = GameData<CodexDataManager>();
    const auto asks = [] { return GameData<QuestsDataManager>()->GetActiveQuestById("527_CreatePiece_AM"); };
    codex->UnlockPiece(A8, false);
    for (int moves = 0; moves < 40 && !asks(); ++moves) {
        codex->OnNewItemUnlocked(A1);
        Drag(here, there);
        std::swap(here, there);
        Pass(0.8);
    }
    EXPECT_TRUE(asks());
}

// The player moves a piece and earns experience all the time, so the board is never calm. The window for the new level
// must open all the same.
TEST_F(OnTheIsland, TheNewLevelWindowOpensEvenIfThePlayerNeverPauses) {
    BoardPosition here{23, 14, 1}, there{25, 14, 1};
    Open({{A1, {here}}}, here);
    CurrencyHelper::Grant({{"Experience", GameData<LevelsDataManager>()->Price()}});
    for (int moves = 0; moves < 20 && !UIService::Current()->IsAnyOpen(); ++moves) {
        CurrencyHelper::Grant({{"Experience", 1}});
        Drag(here, there);
        std::swap(here, there);
        Pass(0.8);
    }
    EXPECT_TRUE(UIService::Current()->IsShown("NextLevelWindow"));
}
}  // namespace
