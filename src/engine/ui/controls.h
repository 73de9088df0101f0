// Buttons, toggles and lists.
#pragma once
#include "engine/ui/touch.h"

class Button : public TouchPart {
public:
    static void Describe(Fields<Button>& f);

    Signal<int> OnClick, OnDown, OnUp, OnLeave;  // with the finger
    Signal<int> OnDrag;                          // once, when it is dragged out
    Vec2 drag_direction;                         // (0, 1): only up and down count. (0, 0): never dragged
    float drag_threshold = 15;                   // pixels
    Handle<Box> face;                            // grows under the finger, wobbles at a click
    std::string sound;                           // its name, for who gives them sounds; none: the usual one
    bool careful = false;                        // it pays, or can't be undone: no hasty finger presses it
    static Signal<Button&> OnAnyClick;           // after its own
    static const Button* Clicked();              // whose OnClick runs now, if any does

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
    Handle<Box> mark;  // seen while it is on
    bool IsOn() const { return on_; }
    void SetOn(bool on);
    void OnEnabled() override;
    void Click(const Finger& f) override;

private:
    bool on_ = true;
};

// A window on content that is larger than it. Fingers pull the content, it runs on, and springs back at its ends. Each
// turn of a wheel moves it on by about a row.
class ScrollView : public TouchPart {
public:
    static void Describe(Fields<ScrollView>& f);
    Handle<Box> content;
    bool horizontal = false, vertical = true;
    bool by_hand = true;  // off: only code moves the content
    Signal<> OnDragEnd;
    Signal<> OnWheel;  // before the wheel moves it; also while only code may

    Vec2 Position() const;  // 0 to 1; (0, 1) is the upper left
    void SetPosition(Vec2 part);

    void OnRead() override { BoxPart::NeedsBox(*this); }
    void OnEnabled() override;
    void Update() override;                // runs on, slows down, springs back
    bool Catch(const Finger& f) override;  // stops
    bool WantsDrag(const Finger& f) override;
    void BeginDrag(const Finger& f) override;
    void Drag(const Finger& f) override;
    void EndDrag(const Finger& f, bool claimed) override;
    bool Wheel(float up, float right) override;

private:
    bool Moves(int axis) const { return axis == 0 ? horizontal : vertical; }
    void Halt() { speed_ = turned_ = {}; }
    Rect Content() const;                         // where it stands in the view
    float Spare(int axis) const;                  // how much of it is out of sight
    float Back(int axis, float moved = 0) const;  // the way to where it may rest, from there or further on
    Vec2 speed_, last_;                           // units a second; the finger, in the view
    Vec2 turned_;                                 // the way that the wheel has yet to move it
    int finger_ = -1;
};
