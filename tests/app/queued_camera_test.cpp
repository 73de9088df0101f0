#include "render/queued_camera.h"
#include <gtest/gtest.h>
#include "app/start_graph.h"
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/first_board.h"
#include "profile/user_purchases.h"
#include "render/board_camera.h"
#include "support/opened_game.h"
#include "support/thumb.h"
#include "ui/safe_queue.h"

namespace {
TEST(QueuedCamera, MovesToTheMostImportantTargetOnceThePlayerIsIdle) {
    const auto wait = [](int frames) {
        while (frames-- > 0) Frame::Step(1 / 60.0);
    };
    OpenGame();
    const auto board = BoardService::Current()->FirstBoard();
    auto& camera = dynamic_cast<BoardCamera&>(*board->BoardDef()->ViewCamera);
    const auto looks_at = [&] { return board->BoardDef()->GetSectorPosition(camera.Owner()->Position().Flat()); };
    const BoardPosition first{18, 18}, second{22, 20}, third{20, 22};
    int arrived = 0;
    const Later<> arrive = Always{[&] { ++arrived; }};

    UIService::Current()->ShowWindow("ConfirmationWindow");
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_REWARD, first, {}, arrive);
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_ISLAND, second, {}, arrive);
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_DEFAULT, third, {}, arrive);
    wait(90);
    EXPECT_EQ(arrived, 0) << "a window is open";
    UIService::Current()->CloseWindow("ConfirmationWindow");
    wait(90);
    EXPECT_EQ(looks_at(), second);
    EXPECT_EQ(arrived, 1);
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, third);
    wait(90);
    EXPECT_EQ(looks_at(), second) << "the player sees what the hint is about";

    const Vec2 middle = Drawing::screen * 0.5;
    Thumb::Down(0, middle);
    QueuedCamera::CameraMove(0, third, {}, arrive);
    wait(90);
    EXPECT_EQ(looks_at(), second) << "not under a finger";
    Thumb::Up(0, middle);
    QueuedCamera::CameraMove(0, third, {}, arrive);
    wait(30);
    Thumb::Down(0, middle);
    const auto aims_at = looks_at();
    EXPECT_NE(aims_at, third);
    wait(90);
    Thumb::Up(0, middle);
    EXPECT_EQ(looks_at(), aims_at) << "a finger stops it";
    EXPECT_EQ(arrived, 1);

    const auto is_seen = [&](BoardPosition cell) {
        return camera.UncoveredArea().Has(
            camera.ToScreen(board->BoardDef()->GetSectorCenterWorldPosition(cell.X, cell.Y)));
    };
    const BoardPosition far{24, 8}, farther{26, 8};
    QueuedCamera::ShowRewards({far, farther});
    // The second tap comes while the camera moves. It follows the first one so quickly that it must not stop the
    // camera.
    for (int taps = 2; taps > 0; --taps) {
        wait(15);
        Thumb::Down(0, middle), Thumb::Up(0, middle);
    }
    wait(120);
    EXPECT_TRUE(is_seen(far) && is_seen(farther)) << "what is left of hasty taps doesn't";
    const auto there = looks_at();
    EXPECT_GT(BoardPosition::SqrMagnitude(there, far), 9) << "no farther than they need";
    QueuedCamera::ShowRewards({farther});
    wait(120);
    EXPECT_EQ(looks_at(), there) << "it is in sight";

    const Vec2 work = camera.ToWorld(middle);
    BoardPosition beyond = there;
    while (is_seen(beyond)) beyond = beyond.Right();
    beyond = beyond.RightAtDistance(2);
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, beyond, {.nudge = true});
    wait(120);
    EXPECT_TRUE(is_seen(beyond));
    EXPECT_TRUE(camera.UncoveredArea().Has(camera.ToScreen(work))) << "she still sees what she is at";
    camera.SetPosition(work);

    const Vec2 below = camera.ToWorld({Drawing::screen.x * 0.85F, -0.1F * Drawing::screen.y});
    QueuedCamera::CameraMove(SafeQueuePriority::CAMERA_MOVE_HINT, below, {.nudge = true});
    wait(120);
    EXPECT_FALSE(Touch::OverUi(camera.ToScreen(below))) << "behind a button";
    camera.SetPosition(work);

    const auto tutorial = New<Object>();
    camera.CameraMove.Lock(*tutorial);
    QueuedCamera::CameraMove(0, first);
    wait(90);
    EXPECT_EQ(looks_at(), there) << "somebody holds it";
}

TEST(QueuedCamera, DoesntMoveToKnownFogsAfterATripToAnotherIsland) {
    auto player = PlayedIsland();
    // At this level, the next fogs need nothing but lamplight. They are outside the view. The camera moves to such fogs
    // when they are new, but must not do so after a trip.
    player->GetStorageItem("Level").Amount = 20;
    OpenGame(player);
    for (const char* island : {"event1", "main"}) {
        ReloadScene(island);
        while (IsGameOpen()) Frame::Step(1 / 60.0);
        RunUntilOpen();
    }
    const auto& camera = *FirstBoard()->BoardDef()->ViewCamera;
    const auto home = camera.Owner()->Position();
    for (int frame = 0; frame < 300; ++frame) Frame::Step(1 / 60.0);
    EXPECT_EQ(camera.Owner()->Position(), home) << "it flew to a fog that was known before";
}
}  // namespace
