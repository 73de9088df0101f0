// The robot (robot.h) plays the real game: it touches the screen, on islands with their first pieces.
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/board_logic.h"
#include "core/currency.h"
#include "economy/currency_helper.h"
#include "merge/board_manipulator.h"
#include "render/piece_board_element_view.h"
#include "robot/board_picture.h"
#include "robot/robot.h"
#include "support/opened_game.h"
#include "support/thumb.h"
#include "views/bubble_view.h"
#include "views/view_definition.h"

namespace {
int Play(int seed, int moves) {
    Random::Shared() = Random(seed);
    const auto hand = New<ScreenHand>();
    EXPECT_TRUE(Hand::Watch());
    const auto robot = New<Robot>(*BoardService::Current()->FirstBoard(), *hand, seed);
    for (int move = 1; move <= moves; ++move)
        if (const auto wrong = robot->Play(); !wrong.empty()) {
            ADD_FAILURE() << "seed " << seed << ", move " << move << ": " << wrong;
            break;
        }
    return robot->Merges();
}

TEST(Robot, PlaysByTouchOnTheMainIslandAndOnAnEventIsland) {
    ApplicationInitializer::Launch();
    RunUntilOpen();
    EXPECT_GT(Play(1, 150), 2);
    ReloadScene("event1");
    while (UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
    RunUntilOpen();
    EXPECT_GT(Play(2, 100), 0);
}
TEST(Robot, ADraggedPieceReturnsToItsCellWhenTouchesAreCancelled) {
    OpenGame();
    const auto board = BoardService::Current()->FirstBoard();
    const auto pixel = [&](int x, int y) {
        return board->BoardDef()->ViewCamera->ToScreen(board->BoardDef()->GetPiecePosition(x, y));
    };
    ASSERT_TRUE(Hand::Watch());
    const auto before = BoardPicture(*board).Text();
    Thumb::Down(0, pixel(23, 12));
    for (int i = 0; i < 10; ++i) {
        Thumb::Move(0, pixel(21, 15));
        Frame::Step(1 / 60.0);
    }
    ASSERT_TRUE(board->GetComponent<BoardManipulatorComponent>()->IsDragging());
    Touch::CancelAll();
    EXPECT_TRUE(Hand::Watch());
    EXPECT_EQ(BoardPicture(*board).Text(), before);
    EXPECT_FALSE(board->BoardLogic()->GetPieceAt({23, 12, BoardLayer::Piece})->ActorView()->IsOutOfPlace());
}
TEST(Robot, ADragEndsWhenTheSceneReloadsAndButtonsWorkAfterwards) {
    OpenGame();
    ASSERT_TRUE(Hand::Watch());
    struct Feature : Component<Feature> {
        explicit Feature(bool& was_removed) : was_removed(was_removed) {}
        void OnUnRegisterEntity(ECSEntity&) override { was_removed = true; }
        bool& was_removed;
    };
    const auto board = Share(&*BoardService::Current()->FirstBoard());
    bool was_removed = false;
    board->Add<Feature>(was_removed);
    Thumb::Down(0, board->BoardDef()->GetScreenPosition(23, 12));
    Frame::Step(1 / 60.0);
    Thumb::Move(0, board->BoardDef()->GetScreenPosition(21, 15));
    Frame::Step(1 / 60.0);
    ASSERT_TRUE(board->GetComponent<BoardManipulatorComponent>()->IsDragging());
    ReloadScene("main");
    while (UIService::Current()->IsShown("MainWindow")) Frame::Step(1 / 60.0);
    RunUntilOpen();
    EXPECT_TRUE(was_removed);
    EXPECT_EQ(Touch::ui_layers, ~0U) << "buttons would ignore the next touch";
}
// A new player taps the first fog, pays its price, and gets the pieces below.
TEST(Robot, TapsTheFirstFogPaysForItAndGetsThePiecesBelow) {
    OpenGame(nullptr);
    ASSERT_TRUE(Hand::Watch());
    const auto board = BoardService::Current()->FirstBoard();
    std::vector<BoardPosition> tapped;
    board->Events().On<FogTapped>().Connect(
        Always{[&](const FogTapped& event) { tapped.push_back(event.Fog->CachedPosition()); }});
    const auto hand = New<ScreenHand>();
    hand->Tap({28, 12, BoardLayer::Piece});
    EXPECT_EQ(tapped, (std::vector<BoardPosition>{{26, 14, BoardLayer::Piece}}))
        << "a tap on any cell of the fog must count";

    const auto fog = board->BoardLogic()->GetPieceAt({26, 14, BoardLayer::Piece});
    const auto question = ViewDefinitionComponent::Of(*fog).GetView<BubbleView>(ViewType::Bubble);
    ASSERT_TRUE(question && question->IsShow());
    const auto& button = *question->Owner()->Find("canvas/#panel/buttonAccept")->box;
    const Vec2 at = board->BoardDef()->ViewCamera->ToScreen(button.InWorld({0.5F, 0.5F}));
    Thumb::Down(0, at);
    Frame::Step(1 / 60.0);
    Thumb::Up(0, at);
    for (int frame = 0; frame < 300; ++frame) Frame::Step(1 / 60.0);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Mana), 197);
    EXPECT_EQ(CurrencyHelper::Balance(Currency::Coins), 5);
    const auto found = board->BoardLogic()->GetPieceAt({26, 14, BoardLayer::Piece});
    ASSERT_TRUE(found);
    EXPECT_EQ(found->PieceType(), PieceType::Worker1);
}
TEST(Robot, MergesOnAFullIsland) {
    OpenGame();
    EXPECT_GT(Play(3, 300), 20);
}
}  // namespace
