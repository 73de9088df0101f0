// Touch input: fingers, and the mouse as one more finger. The mouse wheel scrolls lists; elsewhere, it counts as a
// pinch.
//
// Touch parts are behaviours such as buttons, lists and text fields. A finger hits the frontmost touch part under it.
// From there, the search goes up the object tree: the first part that takes presses is pressed, and the first part that
// wants the drag is dragged. Later in the drag, a part nearer to the hit part may take over: a list scrolls until a
// button in it is dragged out. If a part was dragged, nothing is clicked. Images and labels let touches through; a
// TouchArea blocks them.
//
// The signals report every finger, wherever it is: OnDown, OnHeld in each frame, OnUp, then OnTap if it was a tap.
// Listeners for the board check `began_over_ui` and `over_ui` to leave out fingers on the interface. Tests call Down(),
// Move() and Up(), just as the system's events do.
#pragma once
#include "engine/ui/box.h"

class Camera;
class TouchPart;
union SDL_Event;

// Reference to the touch part under a finger. Null once the part is destroyed, switched off or returned to its pool,
// even if the pool has handed it out again.
class TouchTarget {
public:
    TouchTarget(TouchPart* part = nullptr);
    TouchPart* Get() const;

private:
    Handle<TouchPart> part_;
    // The part's UseId(). It changes when the pool hands out the part again.
    ObjectId use_ = 0;
};

struct Finger {
    int id = 0;     // 0, 1, 2 ...: the smallest number that was free.
    Vec2 from, at;  // Start and current position, in pixels from the lower left.
    Vec2 step;      // Movement since the last event.
    Vec2 moved;     // Movement in this frame.
    // Speed when lifted, in pixels per second; 0 if the finger had stopped before. Measured by the times of the events,
    // so long frames don't change it.
    Vec2 speed;
    // Real seconds since the finger came down, not counting the frame in which it came.
    double age = 0;
    int taps = 0;  // Number of quick taps in a row at this place, including this one.
    // True if the player may have meant something that is no longer there: the finger came down where the last one was
    // lifted, either at once or on something that has just appeared.
    bool hasty = false;
    bool began_over_ui = false, over_ui = false;
    bool dragging = false;  // True after a movement beyond Touch::drag_threshold, even if no part wants the drag.
    bool lost = false;      // Ended without being lifted, as when the game is paused.
    bool is_mouse = false;  // A mouse pointer, unlike a finger, covers nothing and may leave the window.
    TouchTarget hit, pressed, dragged;

    float Swipe() const;      // Distance from the start, in pixels at 200 dpi.
    bool IsOnScreen() const;  // False if the mouse has left the window: nothing can be dropped there.
private:
    friend class Touch;
    struct Sample {
        Vec2 at;
        double when;  // In seconds.
    };
    void AddSample();

    double came_ = 0;              // When the finger came down: the sum of all frames until then, in real seconds.
    std::vector<Sample> samples_;  // Recent positions, oldest first, to measure `speed`.
    Vec2 last_;                    // Position in the last frame.
    bool over_pressed_ = true;     // True while the finger is over the part that it pressed.
};

class Touch {
public:
    static inline float drag_threshold = 12;  // In pixels, scaled up above 200 dpi. A longer movement is a drag.
    static inline float dots_per_inch = 200;
    static inline std::uint32_t ui_layers = ~0U;  // Render layers that count as interface, one bit each.
    static Signal<const Finger&> OnDown, OnHeld, OnUp, OnTap;

    static std::vector<const Finger*> Fingers();  // All fingers that are down.
    static const Finger* Find(int id);
    static double IdleSeconds();  // Real seconds since the last finger was lifted; 0 while a finger is down.
    static TouchPart* Hit(Vec2 pixel, std::uint32_t layers = ~0U);
    static const Camera* CameraOf(const SceneObject& o);  // The frontmost camera that shows the object; null if none.
    // Converts a screen position to local coordinates of the object.
    static Vec2 PointIn(const SceneObject& o, Vec2 pixel);
    static bool OverUi(Vec2 pixel) { return Hit(pixel, ui_layers) != nullptr; }
    // Zoom of this frame: the distance between the fingers in the last frame, divided by the distance now. Includes the
    // mouse wheel. 1: no zoom.
    static float Pinch(const std::vector<const Finger*>& fingers);
    static Vec2 PinchMiddle();  // Between the fingers, or where the mouse wheel was last turned.

    static void SetOn(bool on);  // False: ignores all touches.

    // The part that receives keyboard input, such as a text field. It loses the focus when anything else is touched.
    static TouchPart* Focus();
    static void SetFocus(TouchPart* part);

    // Handles an event of touch, mouse or keyboard. Returns false if nothing has used it.
    static bool HandleEvent(const SDL_Event& event);
    static void Down(int finger, Vec2 pixel, bool is_mouse = false);
    static void Move(int finger, Vec2 pixel);
    static void Up(int finger, Vec2 pixel);
    static void Cancel(int finger);  // Ends the touch without a click, as when the game is paused.
    static void CancelAll();
    static void Release(int finger);  // The finger stays down, but clicks nothing when it is lifted.
    // Call when a part gets another meaning, such as a button with a new price. A quick tap may still be meant for the
    // old price, so it counts as `hasty`.
    static void Changed(const TouchPart& part);
    static void Wheel(Vec2 pixel, float up, float right = 0);  // In notches of the mouse wheel.
    static void Step(double seconds);                          // Called once per frame, after the events.

private:
    static void End(int finger, bool lifted);
};

// Base class of everything that can be touched. In templates, "TouchArea" is this class itself: it only blocks touches.
class TouchPart : public Behaviour {
public:
    static void Describe(Fields<TouchPart>&) {}
    virtual bool TakesPress() const { return false; }
    virtual bool WantsDrag(const Finger&) { return false; }
    virtual void Down(const Finger&) {}
    virtual void Leave(const Finger&) {}  // The finger has left the part, but is still down.
    virtual void Up(const Finger&) {}     // Called after each Down(), unless the part is gone or switched off by then.
    // Called after Up() if the finger was lifted over this part, and no part was dragged.
    virtual void Click(const Finger&) {}
    // Called when a finger comes down on this part or on a part inside it. Return true to start a drag at once; nothing
    // is pressed then.
    virtual bool Catch(const Finger&) { return false; }
    virtual void BeginDrag(const Finger&) {}
    virtual void Drag(const Finger&) {}
    virtual void EndDrag(const Finger&, bool /*claimed*/) {}  // `claimed`: another part has taken over the drag.
    virtual bool Wheel(float /*up*/, float /*right*/) { return false; }  // In notches. Return true if used.
    virtual void OnFocus(bool /*has_it*/) {}
    virtual bool Type(const SDL_Event&) { return false; }  // A keyboard event. Return true if used.
};
