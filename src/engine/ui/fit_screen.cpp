#include "engine/ui/fit_screen.h"
#include "engine/draw/drawing.h"

static const InTemplates<FitScreen> fit_screen("FitScreen");
static const InTemplates<PlaceInSafeArea> place_in_safe_area("PlaceInSafeArea");

void FitScreen::Describe(Fields<FitScreen>& f) {
    f.Field("camera", &FitScreen::camera).Field("reference", &FitScreen::reference).Field("match", &FitScreen::match);
}
FitScreen& FitScreen::AddTo(SceneObject& object, int layer) {
    auto* camera = object.AddChild("camera")->Add<Camera>();
    camera->size = 10;
    camera->mask = 1U << layer;
    camera->depth = layer;
    object.Add<Box>();
    object.Add<Canvas>();
    auto& canvas = *object.Add<FitScreen>();
    canvas.camera = camera;
    object.SetLayer(layer);
    return canvas;
}
// Pixels to keep free at the left and at the right. The wider notch counts for both sides, because the device may be
// rotated by 180 degrees. While it is rotated or unfolded, the screen may have its new size before the new safe area is
// known: kWidest limits the error.
static float NotchInPixels() {
    constexpr float kWidest = 0.1F;  // Fraction of the screen's width.
    const Rect safe = SafeArea::Get();
    const float width = Drawing::screen.x;
    return std::clamp(std::max(safe.left, width - safe.right), 0.0F, kWidest * width);
}
float FitScreen::PixelsPerUnit() const {
    const Vec2 screen = Drawing::screen;
    const float high = std::min(screen.y, (screen.x - 2 * NotchInPixels()) / kNarrowest);
    return std::pow(screen.x / reference.x, 1 - match) * std::pow(high / reference.y, match);
}
Vec2 FitScreen::FromScreen(Vec2 pixel) const { return (pixel - Drawing::screen * 0.5) * (1 / PixelsPerUnit()); }
Vec2 FitScreen::ToScreen(Vec2 unit) const { return unit * PixelsPerUnit() + Drawing::screen * 0.5; }
float FitScreen::Notch() const { return NotchInPixels() / PixelsPerUnit(); }

void FitScreen::OnEnabled() {
    LayoutPart::OnEnabled();
    screen_ = {};
    Fit();
}
void FitScreen::Fit() {
    if (!camera) return;
    const Vec2 screen = Drawing::screen;
    const float pixels = PixelsPerUnit();
    if (screen == screen_ && camera->size == size_ && pixels == pixels_) return;
    screen_ = screen;
    size_ = camera->size;
    pixels_ = pixels;
    const float scale = pixels * 2 * camera->size / screen.y;
    Mine().SetSize(screen * (1 / pixels));
    Owner()->SetScale({scale, scale, scale});
    const Vec3 middle = camera->Owner()->WorldPosition();
    Owner()->SetWorldPosition({middle.x, middle.y, Owner()->WorldPosition().z});
}

static std::optional<Rect> safe_area;
Rect SafeArea::Get() { return safe_area.value_or(Rect{0, 0, Drawing::screen.x, Drawing::screen.y}); }
void SafeArea::Set(const Rect& pixels) { safe_area = pixels; }
void PlaceInSafeArea::OnStart() { usual_ = place_ = Owner()->box->At(); }
void PlaceInSafeArea::LateUpdate() {
    // Fraction of the screen's width. A smaller inset is a round corner, no notch.
    constexpr float kRoundCorner = 0.02F;
    constexpr float kUsualNotch = 90;  // Width of a usual notch, in units. `at` leaves enough space for it.
    const Rect safe = SafeArea::Get();
    const float width = Drawing::screen.x;
    Vec2 place = usual_;
    if (safe.left > width * kRoundCorner || safe.right < width) {
        const auto* screen = Owner()->GetAbove<FitScreen>();
        const float more = std::max(0.0F, screen ? screen->Notch() - kUsualNotch : 0);
        place = {at.x + std::copysign(more, at.x), at.y};
    }
    if (std::exchange(place_, place) != place) Owner()->box->SetAt(place);
}
