// Simulates fingers on the board without a screen. Also stands in for the board's camera, and passes touches directly
// to the camera's listeners.
#pragma once
#include "board/board_logic.h"
#include "render/piece_board_element_view.h"
#include "robot/hand.h"

class PlayerHand : public CameraManipulator, public Hand {
public:
    int fingers = 0;
    Vec2 looks_at;

    void Drag(BoardPosition from, BoardPosition to, int steps = 3) override {
        const Vec2 start = Middle(from), end = Middle(to) - kAboveFinger;
        Down(start);
        for (int i = 1; i <= steps; ++i) {
            Move(start + (end - start) * (static_cast<double>(i) / steps));
            Frame::Step(1 / 60.0);
        }
        Up();
    }
    void Tap(BoardPosition at) override {
        Down(Middle(at));
        Frame::Step(1 / 60.0);
        Up();
        Tell(&ITouchRegionListener::OnTap, start_, at_);
    }

    void DragWithTwo(BoardPosition from, BoardPosition over) override {
        Down(Middle(from));
        Move(Middle(over));
        fingers = 2;
        Move(Middle(from));
        Up();
    }

    // Single touch events. `at`: in world units.
    void Down(Vec2 at) {
        fingers = 1;
        start_ = at_ = at;
        Tell(&ITouchRegionListener::OnDown, start_, at_);
    }
    void Move(Vec2 at) {
        at_ = at;
        Tell(&ITouchRegionListener::OnSet, start_, at_);
    }
    void Up() {
        fingers = 0;
        Tell(&ITouchRegionListener::OnUp, start_, at_);
    }

    Vec2 Middle(BoardPosition cell) const { return Definition().GetPiecePosition(cell.X, cell.Y).Flat(); }

    Vec2 ToScreen(Vec3 world) const override { return (world.Flat() - looks_at) * 20 + ScreenSize() * 0.5; }
    Vec2 ToWorld(Vec2 screen) const override { return (screen - ScreenSize() * 0.5) * (1 / 20.0) + looks_at; }
    Vec2 ScreenSize() const override { return {1600, 900}; }
    void SetPosition(Vec2 world) override { looks_at = world; }
    void MoveTo(Vec2 to, double, Ease::Fn, Later<> onComplete) override {
        SetPosition(to);
        onComplete();
    }
    int FingerCount() const override { return fingers; }
    std::vector<Handle<BoardElementView>> GetTouchable() const override {
        const auto cell = Definition().GetSectorPosition(at_).SetZ(BoardLayer::Piece);
        const auto piece = BoardService::Current()->FirstBoard()->BoardLogic()->GetPieceAt(cell);
        if (!piece || !piece->ActorView()) return {};
        return {piece->ActorView()};
    }

private:
    static const BoardDefinitionComponent& Definition() { return *BoardService::Current()->FirstBoard()->BoardDef(); }
    Vec2 start_, at_;
};
