// FitScreen: the outermost box of a window. It covers the area that its camera shows, and scales the window to the
// screen. On a screen of the size `reference`, one unit is one pixel. On other screens, the scale follows the screen's
// width (`match` 0), its height (`match` 1) or a mean of both.
#pragma once
#include "engine/ui/layout.h"

class Camera;

class FitScreen : public LayoutPart {
public:
    static void Describe(Fields<FitScreen>& f);
    // Adds a FitScreen to the object, with a box, a canvas and a camera for this render layer.
    static FitScreen& AddTo(SceneObject& object, int layer);
    // Minimum ratio of width to height, without notches. On narrower screens everything is smaller, so that nothing is
    // cut off.
    static constexpr float kNarrowest = 4 / 3.F;
    Handle<Camera> camera;
    Vec2 reference{1920, 1080};
    float match = 1;

    float PixelsPerUnit() const;
    Vec2 FromScreen(Vec2 pixel) const;  // Returns units from the middle of the screen.
    Vec2 ToScreen(Vec2 unit) const;
    float Notch() const;  // Width to keep free at the left and at the right, in units.

    void Fit();  // Adapts to the screen now; also called in each frame.
    void OnEnabled() override;
    void LateUpdate() override { Fit(); }

private:
    // Values of the last Fit(), to notice changes.
    Vec2 screen_;
    float size_ = 0, pixels_ = 0;
};

// The part of the screen without notches and round corners, in pixels from the lower left.
struct SafeArea {
    static Rect Get();
    static void Set(const Rect& pixels);  // For the platform code: call at the start and after each change.
};

// Moves its box to `at` on screens with a notch at the left or right, and further inwards if the notch is very wide.
// Updates the position when the device is rotated or unfolded.
class PlaceInSafeArea : public Behaviour {
public:
    static void Describe(Fields<PlaceInSafeArea>& f) { f.Field("at", &PlaceInSafeArea::at); }
    Vec2 at;
    void OnRead() override { BoxPart::NeedsBox(*this); }
    void OnStart() override;
    void LateUpdate() override;

private:
    // `usual_`: position without a notch. `place_`: current position.
    Vec2 usual_, place_;
};
