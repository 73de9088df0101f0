// Simulates the player's fingers on the board. Tests name cells, and the hand turns them into touches. ScreenHand
// touches the screen of the running game; PlayerHand (player_hand.h) needs no screen.
#pragma once
#include <functional>
#include "board/board_controller.h"
#include "board/board_definition.h"
#include "board/board_logic.h"
#include "board/camera_manipulator.h"
#include "board/piece.h"
#include "engine/draw/camera.h"
#include "engine/scene/frame.h"
#include "engine/ui/controls.h"
#include "engine/ui/touch.h"
#include "render/board_camera.h"
#include "render/board_renderer.h"
#include "render/piece_board_element_view.h"
#include "support/thumb.h"

class Hand {
public:
    virtual ~Hand() = default;
    // Moves the finger in `steps` movements. At the end, the dragged piece is over `to`; the fingertip is below.
    virtual void Drag(BoardPosition from, BoardPosition to, int steps) = 0;
    virtual void Tap(BoardPosition at) = 0;
    // A second finger comes down during the drag.
    virtual void DragWithTwo(BoardPosition from, BoardPosition over) = 0;

    // Runs frames until the board has been without animations for half a second. Returns false if that takes more than
    // ten seconds.
    static bool Watch() {
        const auto& renderer = *BoardService::Current()->FirstBoard()->GetComponent<BoardRenderer>();
        for (int frame = 0, still = 0; frame < 600; ++frame) {
            const auto seen = Frame::Count();
            Frame::Step(1 / 60.0);
            if (Frame::Count() == seen) continue;  // SlowDevice has skipped this frame.
            still = renderer.GetAnimationsQueue().empty() ? still + 1 : 0;
            if (still == 30) return true;
        }
        return false;
    }
    // Position of a dragged piece, relative to the fingertip. In world units.
    static constexpr Vec2 kAboveFinger{0, 0.5F};
};

// Touches the screen of the running game. Moves the camera first, so that the cells are visible.
class ScreenHand : public Object, public Hand {
public:
    std::function<void()> Meanwhile = [] {};  // Called in each Drag(), before the finger is lifted.

    void Drag(BoardPosition from, BoardPosition to, int steps) override {
        const Vec2 end = Middle(to) - kAboveFinger;
        Definition().ViewCamera->SetPosition((Middle(from) + end) * 0.5);  // Shows both cells.
        Drag(Seen(from), end, steps);
    }
    void Tap(BoardPosition at) override {
        Definition().ViewCamera->SetPosition(Middle(at));
        Frame::Step(1 / 60.0);
        Vec2 free = Middle(at);  // The panel of another piece may cover this point.
        for (const Vec2 aside : {Vec2{0, 0}, Vec2{0, -0.35F}, Vec2{-0.5F, 0}, Vec2{0.5F, 0}})
            if (!Touch::OverUi(Pixel(Middle(at) + aside))) {
                free = free + aside;
                break;
            }
        Press(free, Middle(at));
        Roll();
    }
    void DragWithTwo(BoardPosition from, BoardPosition over) override {
        Press(Middle(from));
        Move(0, Middle(over));
        Thumb::Down(1, Pixel(Middle(from)));
        Move(1, Middle(over));
        Lift(1);
        Lift(0);
    }

    // Returns false if a finger can't reach the button now.
    static bool Press(const Button& button) {
        const auto& where = *button.Owner();
        const auto* eye = where.IsActive() && where.box ? Touch::CameraOf(where) : nullptr;
        if (!eye) return false;
        const Vec2 at = eye->ToScreen(where.box->InWorld({0.5F, 0.5F}).Flat());
        const auto* hit = Touch::Hit(at);
        if (!hit || hit->Owner()->GetAbove<Button>() != &button) return false;
        Thumb::Down(0, at);
        Frame::Step(1 / 60.0);
        Roll();
        return true;
    }

protected:
    void Drag(Vec2 start, Vec2 end, int steps) const {
        LookAt(start, end);
        Thumb::Down(0, Pixel(start));
        Frame::Step(1 / 60.0);
        for (int i = 1; i <= steps; ++i) Move(0, start + (end - start) * (static_cast<double>(i) / steps));
        // If `end` is off the screen, the finger rests at the edge until the board has scrolled there.
        constexpr int kRests = 40;  // In frames. Longer than the board waits before it scrolls.
        for (int i = 0, still = 0; i < 600; ++i) {
            const Vec2 there = Pixel(end);
            Move(0, end);
            still = Pixel(end) == there ? still + 1 : 0;
            if (still > (Rect::Of({}, Drawing::screen).Has(there) ? 0 : kRests)) break;
        }
        Meanwhile();
        Lift(0);
    }
    // Moves the camera between both points, and closer to `start` if `start` would be covered by a panel.
    static void LookAt(Vec2 start, Vec2 end) {
        for (const double share : {0.5, 0.35, 0.2, 0.1, 0.0}) {
            Definition().ViewCamera->SetPosition(start + (end - start) * share);
            Frame::Step(1 / 60.0);
            if (Definition().ViewCamera->UncoveredArea().Has(Pixel(start)) && !Touch::OverUi(Pixel(start))) return;
        }
    }
    static const BoardDefinitionComponent& Definition() { return *BoardService::Current()->FirstBoard()->BoardDef(); }
    static Vec2 Middle(BoardPosition cell) { return Definition().GetPiecePosition(cell.X, cell.Y).Flat(); }
    static Vec2 Pixel(Vec2 world) { return Definition().ViewCamera->ToScreen({world.x, world.y, 0}); }
    // The view of the frontmost piece at this point. Null if there is none.
    static const PieceBoardElementView* Front(Vec2 world) {
        const auto depth = [](const PieceBoardElementView& view) {
            const auto shown = view.ShownPiece();
            return shown ? shown->CachedPosition().X * 40 - shown->CachedPosition().Y : 0;
        };
        const PieceBoardElementView* front = nullptr;
        for (const auto& view : BoardCamera::ViewsAt(world))
            if (const auto* of_piece = dynamic_cast<const PieceBoardElementView*>(&*view);
                of_piece && (!front || depth(*of_piece) > depth(*front)))
                front = of_piece;
        return front;
    }
    // A point where the piece is visible, and not covered by other pieces or panels. If there is none: the middle of
    // the cell.
    static Vec2 Seen(BoardPosition cell) {
        const auto piece = BoardService::Current()->FirstBoard()->BoardLogic()->GetPieceAt(cell);
        for (const Vec2 aside : {Vec2{0, 0}, Vec2{0, 0.35F}, Vec2{-0.4F, 0.1F}, Vec2{0.4F, 0.1F}, Vec2{0, -0.3F}}) {
            const auto* front = Front(Middle(cell) + aside);
            if (front && front->ShownPiece() == piece && !Touch::OverUi(Pixel(Middle(cell) + aside)))
                return Middle(cell) + aside;
        }
        return Middle(cell);
    }
    static void Press(Vec2 at) { Press(at, at); }
    static void Press(Vec2 at, Vec2 looks_at) {  // `looks_at`: the camera's position.
        Definition().ViewCamera->SetPosition(looks_at);
        Frame::Step(1 / 60.0);
        Thumb::Down(0, Pixel(at));
        Frame::Step(1 / 60.0);
    }
    static void Move(int finger, Vec2 to) {
        const Vec2 at = Pixel(to), most = Drawing::screen - Vec2{2, 2};  // Keeps the finger on the screen.
        Thumb::Move(finger, {std::clamp(at.x, 2.0F, most.x), std::clamp(at.y, 2.0F, most.y)});
        Frame::Step(1 / 60.0);
    }
    static void Lift(int finger) {
        Thumb::Up(finger);
        Frame::Step(1 / 60.0);
    }
    static void Roll() {
        Thumb::Roll(0);
        Frame::Step(1 / 60.0);
    }
};
