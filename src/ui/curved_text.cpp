#include "ui/curved_text.h"
#include <algorithm>
#include <cmath>
#include "engine/scene/tween.h"

static const InTemplates<CurvedText> registered("CurvedText");

void CurvedText::Describe(Fields<CurvedText>& f) {
    f.Field("height", &CurvedText::height_).Field("seconds", &CurvedText::seconds_);
}

void CurvedText::OnEnabled() {
    watching_ = StartRoutine(Watch());
    if (seconds_ <= 0) return;
    Tween::Kill(this);
    shown_ = 0;
    Tween(this).Append(::Count(0.F, 1.F, seconds_, [this](float part) { shown_ = part; }).Ease(Ease::Linear));
}

// The label lays out its text again after each change. The text is straight then, and must be bent again.
Routine CurvedText::Watch() {
    for (;;) {
        co_await EndOfFrame();
        Refresh();
    }
}
void CurvedText::Refresh() {
    auto* label = Owner()->Get<Label>();
    if (!label) return;
    const bool straight = label->Placed().glyphs.empty() || label->Placed().glyphs.front().corner[0] != bent_corner_;
    if (!straight && drawn_ == shown_) return;
    auto& text = label->PlaceAnew();
    drawn_ = shown_;
    if (text.glyphs.empty()) return;
    Bend(text);
    bent_corner_ = text.glyphs.front().corner[0];
    label->Redraw();
}

// Puts each letter on a parabola and turns it along the curve. The letters fade in from first to last, two at a time.
void CurvedText::Bend(RichText& text) const {
    const Rect bounds = text.Bounds();
    const float half = std::max(bounds.Size().x / 2, 1.F), middle = bounds.left + half;
    const auto count = static_cast<float>(text.glyphs.size());
    float index = 0;
    for (auto& glyph : text.glyphs) {
        const float x = (glyph.corner[0].x + glyph.corner[1].x) / 2, along = (x - middle) / half;
        const float up = -height_ * along * along, angle = std::atan(-2 * height_ * along / half);
        const float c = std::cos(angle), s = std::sin(angle);
        for (auto& corner : glyph.corner) {
            const float dx = corner.x - x, dy = corner.y - bounds.bottom;
            corner = {x + dx * c - dy * s, bounds.bottom + up + dx * s + dy * c};
        }
        const float alpha = std::clamp((shown_ * (count + 1) - index) / 2, 0.F, 1.F);
        for (auto& color : glyph.color) color.a *= alpha;
        ++index;
    }
}
