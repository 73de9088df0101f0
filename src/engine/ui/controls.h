// Buttons, toggles and scrollable lists.
#pragma once
#include "engine/ui/touch.h"

class Button : public TouchPart {
public:
    static void Describe(Fields<Button>& f);

    Signal<int> OnClick, OnDown, OnUp, OnLeave;  // The value is the finger's id.
    Signal<int> OnDrag;                          // Raised once per drag, with the finger's id.
    Vec2 drag_direction;                         // (0, 1): only vertical drags. (0, 0): no drags.
    float drag_threshold = 15;                   // In pixels.
    Handle<Box> face;                            // Visible part: grows while pressed, wobbles after a click.
    std::string sound;                           // Click sound. Empty: the default one; "none": silent.
    // True for buttons that pay for something or can't be undone: they ignore taps that may have been meant for
    // something else (see Finger::hasty).
    bool careful = false;
    static Signal<Button&> OnAnyClick;  // Raised after the button's own OnClick.
    static const Button* Clicked();     // The button whose OnClick is running; null if none.

    bool TakesPress() const override { return true; }
    bool WantsDrag(const Finger& f) override;
    void BeginDrag(const Finger& f) override;
    void Down(const Finger& f) override;
    void Leave(const Finger& f) override;
    void Up(const Finger& f) override;
    void Click(const Finger& f) override;
    void OnDisabled() override;

private:
    void ScaleFace(const Vec3& to);
};

class Toggle : public Button {
public:
    static void Describe(Fields<Toggle>& f);
    Signal<bool> OnChange;
    Handle<Box> mark;  // Visible while the toggle is on.
    bool IsOn() const { return on_; }
    void SetOn(bool on);
    void OnEnabled() override;
    void Click(const Finger& f) override;

private:
    bool on_ = true;
};

// ScrollView: a box that shows a part of its larger `content`. After a drag, the content slows down gradually, and
// springs back if it is beyond its end. Each notch of the mouse wheel scrolls by about one row.
class ScrollView : public TouchPart {
public:
    static void Describe(Fields<ScrollView>& f);
    Handle<Box> content;
    bool horizontal = false, vertical = true;
    bool by_hand = true;  // False: only code can scroll.
    Signal<> OnDragEnd;
    Signal<> OnWheel;  // Raised before the wheel scrolls, even if `by_hand` is false.

    Vec2 Position() const;  // From 0 to 1; (0, 1) is the upper left.
    void SetPosition(Vec2 part);

    void OnRead() override { BoxPart::NeedsBox(*this); }
    void OnEnabled() override;
    void Update() override;                // Moves the content on after a drag or a turn of the wheel.
    bool Catch(const Finger& f) override;  // A touch stops the moving content.
    bool WantsDrag(const Finger& f) override;
    void BeginDrag(const Finger& f) override;
    void Drag(const Finger& f) override;
    void EndDrag(const Finger& f, bool claimed) override;
    bool Wheel(float up, float right) override;

private:
    bool Moves(int axis) const { return axis == 0 ? horizontal : vertical; }
    void Halt() { speed_ = wheel_distance_ = {}; }
    Rect Content() const;            // The content's rectangle, in local coordinates.
    float Overflow(int axis) const;  // How much longer the content is than the view.
    // How far the content must move to be within its limits again, after a movement by `moved`.
    float Back(int axis, float moved = 0) const;
    // `speed_`: in units per second. `last_`: last position of the finger, in local coordinates.
    Vec2 speed_, last_;
    Vec2 wheel_distance_;  // How far the wheel still has to scroll.
    int finger_ = -1;
};
