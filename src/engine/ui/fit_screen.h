// The root of a window's boxes: spans what its camera shows, and scales with the screen. One unit is a pixel of a
// screen of the reference size; on others the factor lies between the ratio of the widths (match 0) and of the heights
// (match 1).
#pragma once
#include "engine/ui/layout.h"

class Camera;

class FitScreen : public LayoutPart {
public:
    static void Describe(Fields<FitScreen>& f);
    // With a box, a canvas, and a camera that sees this layer. What is put into the object shows there.
    static FitScreen& AddTo(SceneObject& object, int layer);
    static constexpr float kNarrowest = 4 / 3.F;  // between notches; else all is smaller, so that nothing is cut
    Handle<Camera> camera;
    Vec2 reference{1920, 1080};
    float match = 1;

    float PixelsPerUnit() const;
    Vec2 FromScreen(Vec2 pixel) const;  // in units, from the middle
    Vec2 ToScreen(Vec2 unit) const;
    float Notch() const;  // units to keep free at the left and at the right

    void Fit();  // at once; else each frame, where something changed
    void OnEnabled() override;
    void LateUpdate() override { Fit(); }

private:
    Vec2 screen_;  // as it was last fitted
    float size_ = 0, pixels_ = 0;
};

// What notches and round corners leave of the screen, in pixels from the lower left.
struct SafeArea {
    static Rect Get();
    static void Set(const Rect& pixels);  // by the device
};

// Another place for its box, on screens whose left or right edge isn't safe, and further in where a notch is wider than
// most. Goes there, or back, as soon as the device turns or unfolds.
class PlaceInSafeArea : public Behaviour {
public:
    static void Describe(Fields<PlaceInSafeArea>& f) { f.Field("at", &PlaceInSafeArea::at); }
    Vec2 at;
    void OnRead() override { BoxPart::NeedsBox(*this); }
    void OnStart() override;
    void LateUpdate() override;

private:
    Vec2 usual_, place_;  // where nothing is in the way; where it was put last
};
