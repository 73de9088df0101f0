// Tests the board's camera with simulated touches.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include "engine/ui/controls.h"
#include "merge/board_manipulator.h"
#include "render/board_camera.h"
#include "render/board_renderer.h"
#include "render/custom_touchables.h"
#include "render/touch_region_controller.h"
#include "support/plain_windows.h"
#include "support/test_board.h"
#include "support/thumb.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;
using enum PieceType::Id;

constexpr Vec2 kMiddle{960, 540};
// How much the camera zooms when two fingers move from 400 to 600 pixels apart. The first 20 pixels don't count: the
// two touches may be a single thumb.
constexpr float kPinched = 600.0F / 420;

struct Ear : Object, ITouchRegionListener {
    std::string heard;
    bool takes = false;
    bool Note(char what) { return heard += what, takes; }
    bool OnDown(Vec2, Vec2) override { return Note('d'); }
    bool OnSet(Vec2, Vec2) override { return Note('.'); }
    bool OnUp(Vec2, Vec2) override { return Note('u'); }
    bool OnTap(Vec2, Vec2) override { return Note('t'); }
};

struct CameraTest : testing::Test {
    CameraTest() { Drawing::screen = {1920, 1080}; }
    ~CameraTest() override { Touch::CancelAll(); }
    Vec2 At() const { return camera.Owner()->Position().Flat(); }
    static void Frames(int count) {
        while (count-- > 0) Frame::Step(1 / 60.0);
    }
    // `by`: pixels per frame.
    static void Move(Vec2 from, Vec2 by, int frames) {
        for (int i = 1; i <= frames; ++i) {
            Thumb::Move(0, from + by * i);
            Frames(1);
        }
    }
    BoardCamera& camera = *Scene::Add("camera")->Add<BoardCamera>();
};

TEST_F(CameraTest, ATouchRegionReportsTapsAndDrags) {
    auto& region = *Scene::Add("region")->Add<TouchRegionController>();
    const Vec2 middle = camera.ToWorld(kMiddle);
    region.Init(Rect::Of(middle, middle).Grown(1, 1), *camera.Owner()->GetBelow<Camera>());
    std::string told;
    region.OnTapEvent.Connect(Always{[&](Vec2, int taps) { told += "tap" + std::to_string(taps) + " "; }});
    region.OnDragEvent.Connect(Always{[&](Vec2 back) { told = back.x < 0 ? "to the right " : "to the left "; }});
    region.OnDragEndEvent.Connect(Always{[&] { told += "over "; }});
    for (const Vec2 at : {kMiddle, kMiddle, Vec2{5, 5}}) {
        Thumb::Down(0, at);
        Frames(1);
        Thumb::Up(0, at);
        Frames(1);
    }
    EXPECT_EQ(std::exchange(told, {}), "tap1 tap2 ");
    Thumb::Down(0, kMiddle);
    Move(kMiddle, {10, 0}, 5);
    Thumb::Up(0, kMiddle + Vec2{50, 0});
    EXPECT_EQ(told, "to the right over ");
    EXPECT_FALSE(region.IsPinch());
}

TEST_F(CameraTest, TheBoardFollowsTheFingerAndGlidesOnAfterASwipe) {
    const Vec2 ground = camera.ToWorld(kMiddle);
    Thumb::Down(0, kMiddle);
    Move(kMiddle, {-10, 5}, 20);
    Frames(30);
    EXPECT_LT((camera.ToScreen(ground) - kMiddle - Vec2{-200, 100}).Length(), 1);

    Move(kMiddle + Vec2{-200, 100}, {-20, 0}, 20);
    const auto step = [this] {
        const float before = At().x;
        Frames(1);
        return At().x - before;
    };
    Thumb::Up(0, kMiddle + Vec2{-600, 100});
    const float pixel = 2 * camera.Zoom() / 1080;
    float last = 20 * pixel, way = 0;
    for (int frame = 0; frame < 120; ++frame) {
        const float now = step();
        EXPECT_TRUE(now <= last * 1.01F && now > last * 0.8F - 0.001F) << frame << ": " << now << " after " << last;
        way += last = now;
    }
    EXPECT_GT(way, 150 * pixel);
    EXPECT_LT(last, 0.001F);
}

TEST_F(CameraTest, StopsSoftlyAtTheEdge) {
    camera.SetClampRegion({-30, -20, 30, 20});
    const float edge = camera.Region().right - camera.ToWorld(Drawing::screen).x;
    camera.SetPosition({edge - 16, 0});
    Thumb::Down(0, kMiddle);
    Move(kMiddle, {-40, 0}, 15);
    Thumb::Up(0, kMiddle + Vec2{-600, 0});
    float last = 40 * 2 * camera.Zoom() / 1080;
    for (int frame = 0; frame < 120; ++frame) {
        const float before = At().x;
        Frames(1);
        const float now = At().x - before;
        EXPECT_TRUE(now >= 0 && now > last * 0.7F - 0.001F) << frame << ": " << now << " after " << last;
        last = now;
    }
    EXPECT_NEAR(camera.ToWorld(Drawing::screen).x, camera.Region().right, 0.05F);
    Thumb::Down(0, kMiddle);
    Move(kMiddle, {-40, 0}, 5);
    EXPECT_LE(camera.ToWorld(Drawing::screen).x, camera.Region().right + 0.001F);
}

TEST_F(CameraTest, TheOpeningZoomDoesntMoveTheCamera) {
    camera.SetClampRegion({-30, -20, 30, 20});
    camera.SetPosition({0, 15});
    Frames(1);
    const Vec2 at = At();
    camera.EaseIn();
    Frames(120);
    EXPECT_EQ(At(), at);
}

TEST_F(CameraTest, ZoomsAroundThePointerOrTheMiddleOfTwoFingers) {
    const Vec2 pointer{300, 800};
    for (const float turns : {3.0F, -4.0F}) {
        const Vec2 ground = camera.ToWorld(pointer);
        const float zoom = camera.Zoom();
        Touch::Wheel(pointer, turns);
        for (int frame = 0; frame < 60; ++frame) {
            Frames(1);
            EXPECT_LT((camera.ToScreen(ground) - pointer).Length(), 0.1F);
        }
        EXPECT_LT(std::min(camera.Zoom(), zoom) * 1.2F, std::max(camera.Zoom(), zoom));
        EXPECT_EQ(camera.Zoom() < zoom, turns > 0);
        EXPECT_LT((camera.ToWorld(camera.ToScreen(Vec2{3.7F, -9.1F})) - Vec2{3.7F, -9.1F}).Length(), 1e-4F);
    }

    const Vec2 one{500, 500}, other{900, 500}, middle{700, 500}, ground = camera.ToWorld(middle);
    const float zoom = camera.Zoom();
    Thumb::Down(0, one), Thumb::Down(1, other);
    for (int i = 1; i <= 20; ++i) {
        Thumb::Move(0, one - Vec2{5.0F * i, 0}), Thumb::Move(1, other + Vec2{5.0F * i, 0});
        Frames(1);
    }
    Thumb::Up(0, one - Vec2{100, 0}), Thumb::Up(1, other + Vec2{100, 0});
    Frames(60);
    EXPECT_NEAR(camera.Zoom(), zoom / kPinched, 0.3);
    EXPECT_LT((camera.ToScreen(ground) - middle).Length(), 1) << "also after the fingers lifted";

    camera.SetClampRegion({-12, -12, 12, 12});
    Touch::Wheel(pointer, -50);
    Frames(120);
    const Rect region = camera.Region().Grown(0.01F, 0.01F);
    EXPECT_TRUE(region.Holds(Rect::Of(camera.ToWorld({}), camera.ToWorld(Drawing::screen))));
}

TEST_F(CameraTest, ZoomsEvenIfAFingerIsOnABubbleWithoutPressingIt) {
    const Vec2 one{500, 500}, other{900, 500};
    auto* bubble = Scene::Add("bubble");
    bubble->Add<Box>()->SetSize({9, 9});
    int clicks = 0;
    bubble->Add<Button>()->OnClick.Connect(Always{[&] { ++clicks; }});
    bubble->SetPosition(camera.ToWorld(one));
    const float zoom = camera.Zoom();
    Thumb::Down(0, one), Thumb::Down(1, other);
    for (int i = 1; i <= 20; ++i) {
        Thumb::Move(0, one - Vec2{5.0F * i, 0}), Thumb::Move(1, other + Vec2{5.0F * i, 0});
        Frames(1);
    }
    Thumb::Up(0), Thumb::Up(1);
    Frames(60);
    EXPECT_NEAR(camera.Zoom(), zoom / kPinched, 0.3);
    EXPECT_EQ(clicks, 0);
    bubble->Destroy();
}

TEST_F(CameraTest, ShowsAsMuchInATallWindowAsInAWideOne) {
    const auto shorter = [&] {
        const Vec2 seen = camera.ToWorld(Drawing::screen) - camera.ToWorld({});
        return std::min(seen.x, seen.y);
    };
    const float zoom = camera.Zoom(), wide = shorter();
    EXPECT_NEAR(wide, 2 * zoom, 1e-3);
    Drawing::screen = {1080, 1920};
    Frames(2);
    EXPECT_NEAR(shorter(), wide, 1e-3);
    EXPECT_NEAR(camera.Zoom(), zoom, 1e-4);
}

TEST_F(CameraTest, WindowsAndLocksKeepTouchesFromTheBoard) {
    const auto ear = New<Ear>(), last = New<Ear>();
    camera.RegisterTouchListener(Handle<ITouchRegionListener>(ear));
    camera.RegisterTouchListener(Handle<ITouchRegionListener>(last));
    const auto touch = [&] {
        ear->heard = last->heard = "";
        Thumb::Down(0, kMiddle);
        Frames(1);
        Thumb::Up(0, kMiddle);
        return ear->heard;
    };
    EXPECT_EQ(touch(), "d.ut");
    last->takes = true;
    EXPECT_EQ(touch(), "");
    EXPECT_EQ(last->heard, "d.ut");
    last->takes = false;

    const PlainWindows windows{"MainWindow", "QuestWindow"};
    UIService::Current()->ShowWindow("MainWindow");
    EXPECT_EQ(touch(), "d.ut") << "a part of the game's screen";
    UIService::Current()->ShowWindow("QuestWindow");
    EXPECT_EQ(touch(), "u");
    const Vec2 before = At();
    Thumb::Down(0, kMiddle);
    Move(kMiddle, {-40, 0}, 5);
    Touch::Wheel(kMiddle, 2);
    Frames(5);
    EXPECT_EQ(At(), before);
    Thumb::Up(0, kMiddle);
    UIService::Current()->CloseWindow("QuestWindow");

    camera.Touches.Lock(*ear), camera.Touches.Lock(*ear);
    camera.Touches.Unlock(*ear);
    EXPECT_EQ(touch(), "u");
    camera.Touches.Unlock(*ear);
    EXPECT_EQ(touch(), "d.ut");

    auto* button = Scene::Add("button");
    button->Add<Box>()->SetSize({1, 1});
    button->Add<TouchPart>();
    button->SetPosition(camera.ToWorld(kMiddle));
    EXPECT_EQ(touch(), "u");
    button->Destroy();
    EXPECT_EQ(touch(), "d.u") << "the rest of a double tap on the button";
    Frames(60);
    EXPECT_EQ(touch(), "d.ut");
}

TEST_F(CameraTest, RefusesASecondMoveUntilTheFirstHasEnded) {
    int there = 0;
    const Later<> done(&camera, [&] { ++there; });
    camera.MoveTo({5, 3}, 0.5, Ease::InOutSine, done);
    camera.MoveTo({-5, 3}, 0.5, Ease::InOutSine, done);
    Frame::Step(0);
    Frames(40);
    EXPECT_EQ(At(), Vec2(5, 3));
    EXPECT_EQ(there, 1) << "the second was refused";

    camera.ZoomTo(-0.2F, Vec2{0, 0}, 0.5, Ease::Linear, done);
    Frames(40);
    EXPECT_EQ(camera.GetZoomPercent(), 0);
    camera.ZoomTo(1.7F, {{8, 0, 0}, {8, 8, 0}}, 0.5, Ease::Linear, done);
    Frames(40);
    EXPECT_EQ(camera.GetZoomPercent(), 1);
    EXPECT_LT((At() - Vec2{8, 8}).Length(), 0.001F);
    EXPECT_EQ(there, 3);

    camera.MoveTo({0, 0}, 1, Ease::Linear, done);
    Frames(30);
    camera.StopMoving();
    const Vec2 stopped = At();
    Frames(60);
    EXPECT_EQ(At(), stopped);
    EXPECT_EQ(there, 3);

    camera.MoveTo({900, 0}, 1, Ease::OutQuad);
    Frames(58);
    EXPECT_LT(At().x, camera.Region().right);
    const float before = At().x;
    Frames(1);
    EXPECT_LT(At().x - before, 0.1F) << "it comes softly to the edge";
}

// Tests with a board.

struct BoardCameraTest : CameraTest, TestBoard {
    BoardCameraTest() : TestBoard((PieceType::Init(), BuildAllPieceBuilders()), &camera) {
        Water(5, 5, 30, 30);
        Look({20, 20, 1});
    }
    void Look(BoardPosition cell) const {
        camera.SetPosition(board->BoardDef()->GetPiecePosition(cell.X, cell.Y).Flat());
    }
    Vec2 Pixel(BoardPosition cell) const { return board->BoardDef()->GetScreenPosition(cell.X, cell.Y); }
    Handle<BoardElementView> Show(int type, int x, int y) const {
        const auto piece = Put(type, x, y);
        return &*board->GetComponent<BoardRenderer>()->CreatePieceAt(*piece, At(x, y));
    }
    Vec2 Middle(Vec2 world) const {  // The middle of the cell at this point.
        const auto cell = board->BoardDef()->GetSectorPosition(world);
        return board->BoardDef()->GetPiecePosition(cell.X, cell.Y).Flat();
    }
    using TestBoard::At;
};

TEST_F(BoardCameraTest, ADraggedPieceStaysUnderTheFinger) {
    const auto view = Show(A1, 20, 20);
    Open();
    const auto below = [&](Vec2 finger) {
        return (view->Owner()->WorldPosition().Flat() - camera.ToWorld(finger) - Vec2{0, 0.5F}).Length();
    };
    const Vec2 start = Pixel({20, 20, 1});
    Thumb::Down(0, start);
    Vec2 finger = start + Vec2{20, 0};
    for (const float pixels : {30.0F, 2.0F, 0.4F})  // Per frame.
        for (int i = 1; i <= 20; ++i) {
            finger.x += pixels;
            Thumb::Move(0, finger);
            Frames(1);
            EXPECT_LT(below(finger), 0.01F) << pixels << ", frame " << i;
        }
    Frames(60);
    EXPECT_GT(below(finger), 0.1F);
    EXPECT_EQ(view->Owner()->Position().Flat(), Middle(camera.ToWorld(finger) + Vec2{0, 0.5F}))
        << "under a finger that rests it shows where it would land";
    const Vec2 edge{1915, 540}, before = CameraTest::At();
    Thumb::Move(0, edge);
    Frames(75);
    for (int i = 0; i < 30; ++i) {
        Frames(1);
        EXPECT_LT(below(edge), 0.01F) << i;
    }
    EXPECT_GT(CameraTest::At().x, before.x + 3) << "the board comes towards the finger";
    camera.CameraScroll.Lock(*board);
    const Vec2 held = CameraTest::At();
    Frames(10);
    EXPECT_EQ(CameraTest::At(), held);
}

TEST_F(BoardCameraTest, ScrollsOnlyIfADraggedPieceRestsAtTheEdge) {
    Show(A1, 20, 20);
    Open();
    const auto drag_to = [&](Vec2 at, bool is_mouse) {
        Touch::CancelAll();
        Frames(60);
        Look({20, 20, 1});
        Touch::Down(0, Pixel({20, 20, 1}), is_mouse);
        Touch::Move(0, at);
        Frames(1);
    };
    const struct {
        const char* what;
        bool is_mouse;
        // `at`: where the finger starts, in pixels. `by`: its movement per frame.
        Vec2 at, by;
        bool moves;
    } kDrags[] = {{"a thumb aims slowly", false, {960, 110}, {0.1F, -0.4F}, false},
                  {"it rests", false, {960, 110}, {}, true},
                  {"it rests farther from the edge", false, {960, 140}, {}, false},
                  {"a mouse aims slowly at the border", true, {960, 39}, {0.4F, -0.1F}, false},
                  {"it rests there", true, {960, 15}, {}, true},
                  {"it rests near the border", true, {960, 60}, {}, false},
                  {"it rests outside the window", true, {960, -20}, {}, false}};
    for (const auto& [what, is_mouse, at, by, moves] : kDrags) {
        drag_to(at, is_mouse);
        const Vec2 before = CameraTest::At();
        for (int i = 1; i <= 120; ++i) {
            Touch::Move(0, at + by * i);
            Frames(1);
        }
        EXPECT_EQ((CameraTest::At() - before).Length() > 0.5F, moves) << what;
        EXPECT_TRUE(moves || CameraTest::At() == before) << what;
    }

    // While the board scrolls, the finger can steer it. The board stops when the finger moves back from the edge.
    drag_to({960, 60}, false);
    Frames(60);
    const auto way = [&](double frame = 1 / 60.0) {
        const Vec2 before = CameraTest::At();
        Frame::Step(frame);
        return (CameraTest::At() - before).Length();
    };
    for (const Vec2 at : {Vec2{1000, 60}, Vec2{1000, 20}}) {
        Touch::Move(0, at);
        EXPECT_GT(way(), 0) << at.x << ", " << at.y;
    }
    Touch::Move(0, {1000, 50});
    EXPECT_EQ(way(), 0);

    // At a low frame rate, the board must not jump: the player must see where it moves.
    drag_to({960, 5}, false);
    EXPECT_EQ(way(1), 0);
    for (int i = 0; i < 5; ++i) EXPECT_LT(way(1), 3);
    EXPECT_GT(way(1), 1);
}

TEST_F(BoardCameraTest, AMouseDropsAPieceWhereItPointsUnlessOutsideTheWindow) {
    const auto view = Show(A1, 20, 20);
    Open();
    const auto drag = [&](BoardPosition from, const std::vector<Vec2>& way) {
        Touch::Down(0, Pixel(from), true);
        for (const Vec2 at : way) {
            Touch::Move(0, at);
            Frames(2);
        }
        Touch::Up(0, way.back());
        Frames(60);
    };
    BoardPosition at{20, 20, 1};
    for (const Vec2 aside : {Vec2{0, 32}, Vec2{0, -32}, Vec2{56, 0}, Vec2{-56, 0}}) {  // Near the corners of the cell.
        const BoardPosition to{at.X == 20 ? 22 : 20, 21, 1};
        drag(at, {Pixel(to) + aside});
        EXPECT_EQ(TypeAt(to.X, to.Y), A1) << aside.x << ", " << aside.y << "\n" << Picture();
        at = to;
    }
    const Vec2 outside{Pixel({22, 20, 1}).x, -40};
    drag(at, {outside});
    EXPECT_EQ(TypeAt(at.X, at.Y), A1) << Picture();
    EXPECT_EQ(view->Owner()->Position().Flat(), Middle(camera.ToWorld(Pixel(at)))) << "it is home again";
    drag(at, {outside, Pixel({22, 20, 1})});
    EXPECT_EQ(TypeAt(22, 20), A1) << "it came back in\n" << Picture();
}

TEST_F(BoardCameraTest, OneFingerDragsAPieceAndTwoFingersZoom) {
    const auto view = Show(A1, 20, 20);
    Open();
    const Vec2 start = Pixel({20, 20, 1}), apart = Pixel({16, 24, 1}), there = Pixel({23, 20, 1}) - Vec2{0, 30};
    const auto pinch = [&] {
        for (int i = 1; i <= 10; ++i) {
            Thumb::Move(1, apart + Vec2{0, 20.0F * i});
            Frames(1);
        }
        Frames(20);
    };
    // A piece that hasn't left its cell stays there when a second finger follows.
    float zoom = camera.Zoom();
    Thumb::Down(0, start);
    Move(start, {2, 0}, 10);
    EXPECT_TRUE(board->GetComponent<BoardManipulatorComponent>()->IsDragging());
    Thumb::Down(1, apart);
    pinch();
    EXPECT_LT(camera.Zoom(), zoom - 0.5F);
    EXPECT_FALSE(view->Owner()->Get<PieceBoardElementView>()->IsOutOfPlace());
    Thumb::Up(1);
    Thumb::Up(0, start);
    Frames(60);
    EXPECT_EQ(TypeAt(20, 20), A1) << Picture();

    // A piece that has left its cell waits while two fingers zoom. After that, it follows the first finger again.
    Look({20, 20, 1});
    Thumb::Down(0, Pixel({20, 20, 1}));
    Thumb::Move(0, there);
    Frames(2);
    const Vec2 held = view->Owner()->Position().Flat();
    zoom = camera.Zoom();
    Thumb::Down(1, apart);
    pinch();
    EXPECT_LT(camera.Zoom(), zoom);
    EXPECT_EQ(view->Owner()->Position().Flat(), held);
    Thumb::Up(1);
    Thumb::Move(0, Pixel({22, 20, 1}) - Vec2{0, 30});
    Frames(2);
    Thumb::Up(0);
    Frames(5);

    // The piece is still flying to its cell when the first finger takes it again. If a second finger follows now, the
    // piece must land in that cell.
    Thumb::Down(0, Pixel({22, 20, 1}));
    Thumb::Move(0, Pixel({25, 20, 1}));
    Frames(2);
    Thumb::Down(1, apart);
    pinch();
    Thumb::Up(1);
    Frames(2);
    Thumb::Up(0);
    Frames(60);
    EXPECT_EQ(TypeAt(22, 20), A1) << Picture();
}

TEST_F(BoardCameraTest, ViewsWithTouchRegionsAreTouchableOnlyInsideThem) {
    const auto fog = Show(A1, 20, 20), tree = Show(B1, 24, 20);
    auto& region = *fog->Owner()->Add<TouchRegion>();
    const auto touchable = [&](Vec2 world) {
        Thumb::Down(0, camera.ToScreen(world));
        const auto views = camera.GetTouchable();
        Thumb::Up(0, camera.ToScreen(world));
        return views;
    };
    const Vec2 middle = fog->Owner()->WorldPosition().Flat(), apart = middle + Vec2{6, 0};
    EXPECT_THAT(touchable(middle), IsEmpty()) << "no longer by its picture";
    region.AddTouchRegion({{0, 0}, {2, 1}});
    region.AddTouchRegion({{6, 0}, {2, 1}});
    EXPECT_THAT(touchable(middle), ElementsAre(fog));
    EXPECT_THAT(touchable(apart), ElementsAre(fog));
    EXPECT_THAT(touchable(middle + Vec2{3, 0}), IsEmpty());

    EXPECT_TRUE(region.IsTouchableAt(apart, TouchPhase::Down));
    EXPECT_TRUE(region.IsTouchableAt(apart - Vec2{1, 0.5F}, TouchPhase::Held));
    EXPECT_FALSE(region.IsTouchableAt(apart + Vec2{1, 0}, TouchPhase::Held));
    EXPECT_FALSE(region.IsTouchableAt(middle, TouchPhase::Tap)) << "it went down on the other one";

    const Vec2 leaf = tree->Owner()->WorldPosition().Flat();
    region.AddTouchRegion({leaf - middle, {1, 1}});
    EXPECT_THAT(touchable(leaf), ElementsAre(fog, tree));
    fog->Owner()->SetActive(false);
    EXPECT_THAT(touchable(leaf), ElementsAre(tree));
}

struct Leprechaun : BoardElementView, ICustomTouchableBoardObject {
    int clicks = 0;
    bool OnClick() override { return ++clicks, true; }
};

TEST_F(BoardCameraTest, AVisitorTakesTheTapInsteadOfThePieceBehindIt) {
    const auto piece = Show(A1, 20, 20);
    auto* object = Scene::Add("visitor");
    auto& visitor = *object->Add<Leprechaun>();
    object->SetPosition(piece->Owner()->WorldPosition());
    object->Add<TouchRegion>()->AddTouchRegion({});
    const auto tap = [&] { Thumb::Down(0, Pixel({20, 20, 1})), Thumb::Up(0, Pixel({20, 20, 1})); };
    tap();
    EXPECT_EQ(visitor.clicks, 0) << "nobody knows it";

    auto& visitors = *Logic().GetComponent<CustomTouchableBoardObjectLogicComponent>();
    EXPECT_FALSE(visitors.GetView<Leprechaun>());
    visitors.AddView(&visitor);
    EXPECT_EQ(visitors.GetView<Leprechaun>(), &visitor);
    tap();
    EXPECT_EQ(visitor.clicks, 1);
}
}  // namespace
