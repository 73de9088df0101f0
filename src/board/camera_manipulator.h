// The board's camera. Converts between world and screen positions, and receives all touches of the board. A touch event
// goes to one listener after the other, the last registered first, until one handles it. Listeners get world positions.
//
// The player moves the camera with the fingers, the game with MoveTo(). Lock CameraMove to keep fingers from moving it.
// Don't rely on the `onComplete` of MoveTo() to unlock CameraMove again: this callback isn't called if the move is
// stopped or ignored.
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
    // `startPos`: where the finger came down. Return true to keep the event from the other listeners.
    virtual bool OnDown(Vec2 startPos, Vec2 pos) = 0;
    virtual bool OnSet(Vec2 startPos, Vec2 pos) = 0;  // Called once per frame while the finger is down.
    // Called at the end of every touch, even if OnDown wasn't called because the touch began on a panel.
    virtual bool OnUp(Vec2 startPos, Vec2 pos) = 0;
    virtual bool OnTap(Vec2 startPos, Vec2 pos) = 0;  // Called after OnUp.
    // Called instead of OnUp if the touch was interrupted or a window is open. If a window opens during the touch, this
    // is called at once, and the usual call at the end follows.
    virtual bool OnLost(Vec2 startPos, Vec2 pos) { return OnUp(startPos, pos); }
};

class CameraManipulator : public Behaviour {
public:
    virtual Vec2 ToScreen(Vec3 world) const = 0;  // In pixels from the lower left.
    virtual Vec2 ToWorld(Vec2 screen) const = 0;
    virtual Vec2 ScreenSize() const = 0;
    // How far the panels of the main window reach in from each edge, as a fraction of the screen's height.
    Rect panels;
    Rect UncoveredArea() const {  // The part of the screen without panels, in pixels.
        const Vec2 size = ScreenSize();
        return {panels.left * size.y, panels.bottom * size.y, size.x - panels.right * size.y,
                size.y * (1 - panels.top)};
    }
    virtual void SetPosition(Vec2 world) = 0;               // Moves the centre of the view at once.
    virtual void SetClampRegion(const Rect& /*ground*/) {}  // Limits the view to this area plus a margin.

    // All views under the finger of the current event: first those with a TouchRegion, then pieces.
    virtual std::vector<Handle<BoardElementView>> GetTouchable() const = 0;
    int FingerId() const { return finger_; }  // The finger of the current touch event.
    bool Drags() const { return drags_; }     // True if the finger has moved too far for a tap.
    bool IsMouse() const { return is_mouse_; }
    bool IsOutside() const { return is_outside_; }  // True if the finger is outside the window.
    virtual int FingerCount() const = 0;            // Counts only fingers that touch the board, not windows.

    // Moves the camera to a point. Until the camera arrives, fingers can't move it, and further calls are ignored.
    // `onComplete` isn't called if the move is stopped or ignored.
    virtual void MoveTo(Vec2 to, double seconds, Ease::Fn ease, Later<> onComplete = {}) = 0;
    virtual void StopMoving() {}

    // What the player can't do while one of these is locked:
    // CameraMove: move the camera with fingers.
    // CameraZoom: zoom with fingers.
    // CameraScroll: scroll by dragging a piece to the edge of the screen.
    // Touches: touch the board at all. Listeners are only told when a touch ends (OnUp or OnLost).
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
