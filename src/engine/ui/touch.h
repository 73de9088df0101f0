// Touch: fingers meet the screen. The mouse is one of them, its wheel a pinch.
//
// Two sorts of listeners hear them. Touch parts (buttons, lists, fields) hear what happens to their boxes: the topmost
// box with a touch part under the finger is hit, by camera depth, then by what is drawn later. A press goes from there
// to the nearest part upwards that takes presses; a drag to the nearest that wants it as it goes now, and one nearer to
// the hit may still claim it later: so a list scrolls until a button drags its piece out. What was dragged isn't
// clicked. Pictures and labels catch nothing; a TouchArea keeps touches from what is behind it. The signals tell of
// every finger, wherever it is: down, held each frame, up, then perhaps tap. Who plays on the board asks each whether
// it is, or began, over the interface. Tests and robots call the same Down, Move and Up as the system's events do.
#pragma once
#include "engine/ui/box.h"

class Camera;
class TouchPart;
union SDL_Event;

// A part as it was when a finger met it: none once it is gone, switched off, or given back to a pool (and used anew).
class Touched {
public:
    Touched(TouchPart* part = nullptr);
    TouchPart* Get() const;

private:
    Handle<TouchPart> part_;
    ObjectId use_ = 0;
};

struct Finger {
    int id = 0;     // 0, 1, 2 ...: the smallest that was free
    Vec2 from, at;  // pixels from the lower left: where it went down, where it is
    Vec2 step;      // since the last event
    Vec2 moved;     // in this frame
    Vec2 speed;     // as it lifts: pixels a second, by the system's clock, however long a frame took. None if it rested
    double age = 0;  // real seconds, from the end of the frame that brought it
    int taps = 0;    // quick ones in a row at this place, with this one
    // It came down where one had just lifted, at once or onto something new: it may be meant for what was there before.
    bool hasty = false;
    bool began_over_ui = false, over_ui = false;
    bool dragging = false;  // went beyond Touch::drag_threshold, whoever wanted it
    bool lost = false;      // it didn't lift: the game was paused, the window changed hands
    bool is_mouse = false;  // it hides nothing, and may leave the window
    Touched hit, pressed, dragged;

    float Swipe() const;      // from where it went down, in pixels of a screen of 200 dots an inch
    bool IsOnScreen() const;  // else nobody sees what it would drop there
private:
    friend class Touch;
    struct Told {
        Vec2 at;
        double when;  // seconds
    };
    void Note();

    double came_ = 0;           // when, in real seconds of all frames
    std::vector<Told> told_;    // its last moments, oldest first
    Vec2 last_;                 // where the last frame left it
    bool over_pressed_ = true;  // and has not left it
};

class Touch {
public:
    static inline float drag_threshold = 12;      // pixels before a movement is a drag
    static inline float dots_per_inch = 200;      // of the screen
    static inline std::uint32_t ui_layers = ~0U;  // render layers that count as interface, one bit each
    static Signal<const Finger&> OnDown, OnHeld, OnUp, OnTap;

    static std::vector<const Finger*> Fingers();  // those that are down
    static const Finger* Find(int id);
    static double Calm();  // real seconds since the last finger lifted; 0 while one is down
    static TouchPart* Hit(Vec2 pixel, std::uint32_t layers = ~0U);
    static const Camera* Eye(const SceneObject& o);  // the camera that shows it, the frontmost of several; or none
    static Vec2 PointIn(const SceneObject& o, Vec2 pixel);  // in its own space, through that camera
    static bool OverUi(Vec2 pixel) { return Hit(pixel, ui_layers) != nullptr; }
    // How their spread changed in this frame: before by now, the wheel included. 1: not at all.
    static float Pinch(const std::vector<const Finger*>& fingers);
    static Vec2 PinchMiddle();  // between the fingers, or where the wheel was turned last

    static void SetOn(bool on);  // off: nothing is touched at all

    // The part that hears the keyboard, as a field does. Touching anything else takes the focus away.
    static TouchPart* Focus();
    static void SetFocus(TouchPart* part);

    static bool Hear(const SDL_Event& event);  // of fingers, mouse and keyboard; false: nobody wanted it
    static void Down(int finger, Vec2 pixel, bool is_mouse = false);
    static void Move(int finger, Vec2 pixel);
    static void Up(int finger, Vec2 pixel);
    static void Cancel(int finger);  // no click: the game was paused, the window changed hands
    static void CancelAll();
    static void Release(int finger);                           // it clicks nothing any more, and stays down
    static void Changed(const TouchPart& part);                // it means something else from now on, to hasty fingers
    static void Wheel(Vec2 pixel, float up, float right = 0);  // turns
    static void Step(double seconds);                          // each frame does, after its events

private:
    static void End(int finger, bool lifted);
};

class TouchPart : public Behaviour {  // by itself a TouchArea
public:
    static void Describe(Fields<TouchPart>&) {}
    virtual bool TakesPress() const { return false; }
    virtual bool WantsDrag(const Finger&) { return false; }
    virtual void Down(const Finger&) {}
    virtual void Leave(const Finger&) {}  // the finger goes elsewhere, still down
    virtual void Up(const Finger&) {}     // always follows Down
    virtual void Click(const Finger&) {}  // after Up, when it came up over the same part and no part took the drag
    // A finger comes down on it, or on a part inside it. True: it drags from the first touch, and nothing is pressed.
    virtual bool Catch(const Finger&) { return false; }
    virtual void BeginDrag(const Finger&) {}
    virtual void Drag(const Finger&) {}
    virtual void EndDrag(const Finger&, bool /*claimed*/) {}             // claimed: by one nearer to the hit
    virtual bool Wheel(float /*up*/, float /*right*/) { return false; }  // turns; true: taken
    virtual void OnFocus(bool /*has_it*/) {}
    virtual bool Type(const SDL_Event&) { return false; }  // of the keyboard; true: taken
};
