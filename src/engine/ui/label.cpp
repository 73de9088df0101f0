#include "engine/ui/label.h"
#include "engine/base/utf8.h"
#include "engine/scene/frame.h"
#include "engine/ui/touch.h"

static const InTemplates<Label> label("Label");

// After a change of Texts(), for example to another language, all labels are laid out again in the next layout pass.
static const bool registered = Frame::Join(Frame::kLayout, [] {
    static int edition = 0;
    if (std::exchange(edition, Texts().Edition()) == Texts().Edition()) return;
    for (auto* l : Scene::Root().AllBelow<Label>()) l->Renew();
});

void Label::Describe(Fields<Label>& f) {
    f.Field("text", &Label::text_)
        .Field("style", &Label::style_)
        .Field("font", &Label::font_)
        .Field("icons", &Label::icons_)
        .Field("size", &Label::size_)
        .Field("least", &Label::least_)
        .Field("align", &Label::align_)
        .Field("wrap", &Label::wrap_)
        .Field("tags", &Label::tags_);
}

void Label::Show(int characters) {
    if (shown_ == characters) return;
    shown_ = characters;
    Change();
}

TextStyle Label::Look() const {
    TextStyle style = Texts().Style(style_);
    if (!font_.empty()) style.font = font_;
    if (!icons_.empty()) style.icons = icons_;
    if (ink_) style.color = *ink_;
    return style;
}
RichText& Label::Shaped() {
    if (edition_ != Texts().Edition()) {
        rich_.Set(text_, Look(), tags_);
        edition_ = Texts().Edition();
        placed_ = false;
    }
    return rich_;
}
RichText& Label::Placed() {
    Shaped();
    if (!placed_) {
        used_ = least_ > 0 ? FittingSize(least_) : Wanted();
        rich_.Place(Mine().Inside(), used_, align_, wrap_);
        placed_ = true;
    }
    return rich_;
}
RichText& Label::PlaceAnew() {
    placed_ = false;
    return Placed();
}
void Label::Renew() {
    edition_ = 0;
    Changed();
}
float Label::FittingSize(float least) { return Shaped().Fit(Mine().Inside().Size(), least, Wanted(), wrap_); }
RichText::Extent Label::Preferred(float width) {
    return Shaped().Measure(wrap_ ? width : RichText::kEndless, Wanted());
}
bool Label::CanWrite(std::string_view text) const {
    const auto* font = Texts().FontOf(Look().font);
    return font && std::ranges::all_of(Characters(text), [&](char32_t c) { return c < ' ' || font->Has(c); });
}
void Label::Measure(int axis, SizeHint& w) {
    w.best = Preferred(axis == 1 ? Mine().Size().x : RichText::kEndless).size[axis];
    w.least = w.best;
    if (axis == 1) return;
    if (wrap_) w.least = 0;
    else if (least_ > 0) w.least = w.best * least_ / Wanted();
}
void Label::Arrange(int axis) {
    if (axis == 0) return;
    placed_ = false;
    Change();
}
void Label::OnEnabled() {
    Graphic::OnEnabled();
    if (edition_ != Texts().Edition()) Renew();
}
const std::string* Label::LinkAt(Vec2 pixel) { return Placed().LinkAt(Touch::PointIn(*Owner(), pixel)); }

namespace {
// A material that makes letters thicker by `grow`. All labels share it; it is freed when the last label stops using it.
std::shared_ptr<Material> ThicknessMaterial(float grow) {
    static std::map<float, Handle<Material>> all;
    auto& known = all[grow];
    if (Material* m = known.Get()) return Share(m);
    ::Look look;
    look.fatten = grow;
    auto made = New<Material>(look);
    known = made;
    return made;
}
}  // namespace

void Label::Draw(Pen& pen) {
    const auto& glyphs = Placed().glyphs;
    std::size_t layers = 0;
    for (const auto& g : glyphs) layers = std::max(layers, g.look->size());
    materials_.clear();
    float used = -1;  // Thickness of the pen's current material.

    // Draws one layer after another, from back to front, each for the whole text, so that no outline covers the next
    // letter.
    for (; layers > 0; --layers) {
        for (const auto& g : glyphs) {
            if (shown_ >= 0 && g.character >= shown_) continue;
            if (g.icon) {
                if (layers == 1) DrawIcon(pen, g);
                continue;
            }
            if (layers > g.look->size()) continue;
            const TextLayer& layer = (*g.look)[g.look->size() - layers];
            const float grow = !layer.color && !g.fatten ? 0 : layer.grow;
            if (grow != used) {
                materials_.push_back(ThicknessMaterial(grow));
                pen.Use(materials_.back());
                used = grow;
            }
            DrawLetter(pen, g, layer);
        }
    }
}

void Label::DrawLetter(Pen& pen, const RichText::Glyph& g, const TextLayer& layer) {
    constexpr float kTexel = 1.0F / GlyphAtlas::kSheet;
    const float left = g.cell.x * kTexel, right = (g.cell.x + g.cell.w) * kTexel;
    const float top = g.cell.y * kTexel, bottom = (g.cell.y + g.cell.h) * kTexel;
    const Vec2 uv[] = {{left, bottom}, {right, bottom}, {right, top}, {left, top}};
    const Vec2 drop{0, layer.drop * g.size};
    Corner corners[4];
    // Half-transparent letters get an even more transparent outline, which would darken them otherwise.
    for (int i = 0; i < 4; ++i) {
        const Color own = Tinted(g.color[i]);
        corners[i] = {g.corner[i] - drop, uv[i], layer.color ? Tinted(*layer.color).Faded(own.a * g.color[i].a) : own};
    }
    pen.Use(Drawing::LetterPage(g.cell.sheet), Paint::Glyph, g.size);
    Quad(pen, corners);
}
void Label::DrawIcon(Pen& pen, const RichText::Glyph& g) {
    if (!g.icon->sprite) return;
    const Sprite& s = *g.icon->sprite;
    pen.Use(s.page);
    const Vec2 uv[] = {
        {s.uv.left, s.uv.bottom}, {s.uv.right, s.uv.bottom}, {s.uv.right, s.uv.top}, {s.uv.left, s.uv.top}};
    Corner corners[4];
    for (int i = 0; i < 4; ++i) corners[i] = {g.corner[i], uv[i], Tinted(g.color[i])};
    Quad(pen, corners);
}
