// The board's camera: from the world to the screen and back, and the only door through which fingers reach the board.
// It tells its touch-region listeners, the last registered first, until one consumes the event; positions are world
// points.
//
// Fingers and the game both move it. Who needs it to stand still locks what he must, and unlocks it himself: no lock
// may wait for the end of a move, since one that is stopped or refused never comes to its end.
#pragma once
#include <vector>
#include "board/lockers.h"
#include "engine/base/ease.h"
#include "engine/base/later.h"
#include "engine/scene/scene.h"

class BoardElementView;

class ITouchRegionListener {
public:
    virtual ~ITouchRegionListener() = default;
    // startPos: where the finger went down. True: nobody else gets it.
    virtual bool OnDown(Vec2 startPos, Vec2 pos) = 0;
    virtual bool OnSet(Vec2 startPos, Vec2 pos) = 0;  // each frame while it is down
    virtual bool OnUp(Vec2 startPos, Vec2 pos) = 0;
    virtual bool OnTap(Vec2 startPos, Vec2 pos) = 0;                              // after its OnUp
    virtual bool OnLost(Vec2 startPos, Vec2 pos) { return OnUp(startPos, pos); }  // instead: the player didn't let go
};

class CameraManipulator : public Behaviour {
public:
    virtual Vec2 ToScreen(Vec3 world) const = 0;  // pixels from the lower left
    virtual Vec2 ToWorld(Vec2 screen) const = 0;  // on the plane of the board
    virtual Vec2 ScreenSize() const = 0;
    Rect panels;              // of the main screen: how far each edge is covered, in parts of the screen's height
    Rect Uncovered() const {  // the rest, in pixels
        const Vec2 size = ScreenSize();
        return {panels.left * size.y, panels.bottom * size.y, size.x - panels.right * size.y,
                size.y * (1 - panels.top)};
    }
    virtual void SetPosition(Vec2 world) = 0;               // looks there from now on
    virtual void SetClampRegion(const Rect& /*ground*/) {}  // and never far beyond this

    // What can be touched under the finger of the current event, the last registered first.
    virtual std::vector<Handle<BoardElementView>> GetTouchable() const = 0;
    int FingerId() const { return finger_; }  // of the current event
    bool Drags() const { return drags_; }     // it went too far for a tap
    bool IsMouse() const { return is_mouse_; }
    bool IsOutside() const { return is_outside_; }  // of the window: nobody sees what would be dropped there
    virtual int FingerCount() const = 0;            // on the board

    // For the game. While one such move runs, further ones are refused and fingers don't move the camera. The end is
    // told of a move that gets there.
    virtual void MoveTo(Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete = {}) = 0;
    virtual void StopMoving() {}  // where it is

    // While anybody locks one of them, a finger doesn't: move the camera, zoom it, scroll it at the edge of the screen
    // while it drags a piece, reach the board at all (a finger that lifts does).
    Lockers CameraMove, CameraZoom, CameraScroll, Touches;

    void RegisterTouchListener(Handle<ITouchRegionListener> listener) { listeners_.push_back(listener); }
    void UnRegisterTouchListener(Handle<ITouchRegionListener> listener) { std::erase(listeners_, listener); }

protected:
    using Event = bool (ITouchRegionListener::*)(Vec2, Vec2);
    void Tell(Event event, Vec2 startPos, Vec2 pos);
    int finger_ = 0;
    bool drags_ = true, is_mouse_ = false, is_outside_ = false;

private:
    std::vector<Handle<ITouchRegionListener>> listeners_;
};
