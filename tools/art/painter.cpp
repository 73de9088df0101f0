/*
 * Paints a picture from a list of JSON layers, or from a finished SVG, and records where its
 * anchor lies in the trimmed result. Paint runs PaintOnce once to measure and, if the result is
 * too tall or wide, again with a new zoom_ or detail_. PaintOnce gathers vector parts in a Sketch
 * and lays glyphs and medals between them as pixels, all on one canvas. Glyph may call PaintOnce
 * again for a nested drawing. These methods share detail_ (pixels per reference pixel) and zoom_,
 * so both must be set before PaintOnce runs.
 */
#include "painter.h"

#include <librsvg/rsvg.h>

#include <cmath>
#include <stdexcept>
#include <utility>

namespace {

// Room around the foot, in reference pixels: enough for a 2 x 2 building.
constexpr double kLeft = 200, kAbove = 350, kWidth = 400, kHeight = 450;

// Owns one librsvg handle for its lifetime; copying is deleted because two owners would unref the
// same handle.
class Drawing {
public:
    explicit Drawing(const std::string& svg) {
        GError* error = nullptr;
        handle_ = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error);
        Check(handle_, error);
    }
    ~Drawing() { g_object_unref(handle_); }
    Drawing(const Drawing&) = delete;

    void Paint(cairo_t* on, double width, double height) const {
        GError* error = nullptr;
        const RsvgRectangle all = {0, 0, width, height};
        Check(rsvg_handle_render_document(handle_, on, &all, &error), error);
    }
    // Fails for an SVG without a fixed width and height. The documents built by PaintShapes have
    // only a viewBox, so they must be painted without asking for this.
    Point Size() const {
        Point size;
        if (!rsvg_handle_get_intrinsic_size_in_pixels(handle_, &size.x, &size.y))
            throw std::runtime_error("the drawing has no width and height");
        return size;
    }

private:
    RsvgHandle* handle_;

    // The message is copied before g_error_free, which releases the text it points to.
    static void Check(bool done, GError* error) {
        if (done) return;
        const std::string message = error->message;
        g_error_free(error);
        throw std::runtime_error(message);
    }
};

Point At(const Wishes& layer) { return layer.contains("at") ? Point{layer["at"][0], layer["at"][1]} : Point{}; }

// Rounding to whole pixels keeps the picture from being resampled, which would blur its outline.
void Stamp(cairo_t* on, Picture& picture, double x, double y, double alpha = 1) {
    const Surface surface = SurfaceOf(picture);
    cairo_set_source_surface(on, surface.get(), std::round(x), std::round(y));
    cairo_paint_with_alpha(on, alpha);
}

}  // namespace

// The viewBox puts the origin at the foot, so shapes use negative y for up. It has the proportions
// of the canvas, so one unit becomes exactly detail_ pixels on both axes.
void Painter::PaintShapes(cairo_t* on, const std::string& shapes) const {
    const Drawing drawing(Svg("<svg xmlns='http://www.w3.org/2000/svg' viewBox='", -kLeft, -kAbove, kWidth, kHeight,
                              "'>", shapes, "</svg>"));
    drawing.Paint(on, kWidth * detail_, kHeight * detail_);
}

Picture Painter::Glyph(const Wishes& layer) {
    // Widths are measured on the font's own square of 136 pixels, so that a family keeps its proportions. Glyphs of our
    // own making are painted on such a square, too.
    const bool made = layer.contains("made");
    const double width = NumberOf(layer, "w", 64) * zoom_ * detail_;
    Picture glyph;
    if (made) {
        // The nested drawing is painted unzoomed, since width already contains zoom_; otherwise
        // the zoom would count twice.
        const double zoom = std::exchange(zoom_, 1);
        glyph = PaintOnce(layer["made"]).picture;
        zoom_ = zoom;
    } else {
        glyph = glyphs_.Load(layer.at("g"));
    }
    // A made glyph already has detail_ pixels per unit, a font glyph does not. With w = 68 and
    // zoom_ 1, a made glyph is scaled by 0.5, a font glyph by 0.5 * detail_.
    double scale = width / (made ? 136 * detail_ : 136);
    if (scale > 1.3) {
        glyph = Enlarged(glyph, scale);
        // The enlargement is now in the pixels, so the steps below must not apply it again.
        scale = 1;
    }
    const double tall = NumberOf(layer, "tall", 1), turn = NumberOf(layer, "rot", 0) * M_PI / 180;
    // The diagonal leaves room for every angle: 136 x 136 at scale 0.5 gives 97 + 6 = 103 pixels a
    // side. Trimmed removes the excess afterwards.
    const int side = int(std::ceil(std::hypot(glyph.width, glyph.height * tall) * scale)) + 6;
    Picture turned(side, side);
    {
        const Surface target = SurfaceOf(turned), source = SurfaceOf(glyph);
        const Cairo cairo = PaintOn(target);
        cairo_translate(cairo.get(), side / 2.0, side / 2.0);
        cairo_rotate(cairo.get(), turn);
        // Cairo applies the last transformation first, so the glyph is mirrored before it is
        // turned and flip does not reverse the direction of rot.
        cairo_scale(cairo.get(), layer.value("flip", false) ? -scale : scale, scale * tall);
        cairo_set_source_surface(cairo.get(), source.get(), -glyph.width / 2.0, -glyph.height / 2.0);
        cairo_pattern_set_filter(cairo_get_source(cairo.get()), CAIRO_FILTER_BEST);
        cairo_paint(cairo.get());
    }
    turned = turned.Trimmed();
    FillHoles(turned, int(36 * detail_ * detail_));
    if (layer.contains("look")) Recolour(turned, layer["look"]);
    if (!made) Bevel(turned, 1.9 * detail_, 1.8 * detail_);
    // The ink depends on detail_ but not on zoom_, so a picture shrunk by Paint keeps the full
    // thickness of its outline.
    return Outlined(turned, NumberOf(layer, "ink", made ? 0.7 : 1.8) * detail_);
}

// A round portrait whose first quarters are in colour; the rest waits in grey.
void Painter::Medal(cairo_t* on, const Wishes& layer) {
    const int quarters = layer.value("n", 4);
    const double r = NumberOf(layer, "r", 46);
    const Hue frame = ColorOf(layer, "frame", "stone"), sky = ColorOf(layer, "c", "#BCE6F7").Light(0.3);
    // The centre is raised by r + 5, so the rim of radius r + 6 ends one unit below the layer's
    // position.
    const Point at = At(layer) + Point{0, -r - 5};
    Sketch back;
    back.Group(Svg("translate(", at.x, at.y, ")"), [&] {
        back.Ellipse({2, 3}, r + 6, r + 6, frame.Dark(0.45).Hex());
        back.Ellipse({0, 0}, r + 6, r + 6, back.Down(frame.Light(0.5), frame.Dark(0.25)));
    });
    PaintShapes(on, back.Text());

    Picture colour = Glyph(layer);
    Picture grey = colour;
    Recolour(grey, "grey");
    const double x = (kLeft + at.x) * detail_, y = (kAbove + at.y) * detail_, edge = (r - 2) * detail_;
    const double left = x - colour.width / 2.0 + NumberOf(layer, "dx", 0) * detail_;
    // The glyph's lower edge lies dy below the circle of radius r, so by default the clip cuts it
    // off at the bottom.
    const double top = y + (r + NumberOf(layer, "dy", 10)) * detail_ - colour.height;
    cairo_save(on);
    cairo_arc(on, x, y, edge, 0, 2 * M_PI), cairo_clip(on);
    if (quarters < 4) {
        cairo_set_source_rgb(on, 0.78, 0.75, 0.72), cairo_paint(on);
        Stamp(on, grey, left, top);
        // Quarters run top left, top right, bottom left, so n = 2 colours the upper half. The clip
        // below intersects the circle; with n = 0 the path is empty and nothing more is painted
        // until cairo_restore.
        for (int quarter = 0; quarter < quarters; ++quarter)
            cairo_rectangle(on, quarter % 2 ? x : x - edge, quarter < 2 ? y - edge : y, edge, edge);
        cairo_clip(on);
    }
    cairo_set_source_rgb(on, sky.r, sky.g, sky.b), cairo_paint(on);
    Stamp(on, colour, left, top);
    cairo_restore(on);
    Sketch front;
    front.Group(Svg("translate(", at.x, at.y, ")"), [&] {
        if (quarters < 4)
            front.Line({0, -r + 2}, {0, r - 2}, 2.4, kInk.Hex()), front.Line({-r + 2, 0}, {r - 2, 0}, 2.4, kInk.Hex());
        front.Ellipse({0, 0}, r - 1, r - 1, "none");
        front.Glow(Svg("M", -r * 0.66, -r * 0.5, "Q", -r * 0.4, -r * 0.84, "0", -r * 0.84), "#FFFFFF", 5, 0.5);
    });
    PaintShapes(on, front.Text());
}

// Limits are in reference pixels: 153 tall, or 322 if wider than 170. A narrow picture 204 tall is
// painted again with zoom_ 0.75; a wide one is always repainted, at kDetailLarge, even if its
// zoom_ stays 1.
Painted Painter::Paint(const Wishes& layers) {
    detail_ = kDetail, zoom_ = 1;
    Painted painted = PaintOnce(layers);
    const bool large = painted.picture.width > 170 * kDetail;
    const double tall = painted.picture.height / kDetail, most = large ? 322 : 153;
    if (!large && tall <= most) return painted;
    if (large) detail_ = kDetailLarge;
    zoom_ = std::min(1.0, most / tall);
    return PaintOnce(layers);
}

Painted Painter::PaintOnce(const Wishes& layers) {
    Picture canvas(int(kWidth * detail_), int(kHeight * detail_));
    Painted painted;
    painted.detail = detail_;
    {
        const Surface surface = SurfaceOf(canvas);
        const Cairo cairo = PaintOn(surface);
        Sketch sketch;
        // Parts wait in the sketch so that neighbours share one SVG document. It must be flushed
        // before pixels are laid down and after the last layer, or the layers would be stacked in
        // the wrong order or lost.
        auto flush = [&] {
            if (!sketch.Empty()) PaintShapes(cairo.get(), sketch.Text());
            sketch.Clear();
        };
        for (const Wishes& layer : layers) {
            const Point at = {At(layer).x * zoom_, At(layer).y * zoom_};
            if (layer.value("p", std::string()) == "medal") {
                flush();
                Medal(cairo.get(), layer);
            } else if (layer.contains("p")) {
                const double scale = NumberOf(layer, "scale", 1) * zoom_,
                             across = layer.value("flip", false) ? -scale : scale;
                sketch.Group(Svg("translate(", at.x, at.y, ") rotate(", NumberOf(layer, "rot", 0), ") scale(", across,
                                 scale, ")"),
                             [&] { DrawPart(sketch, layer, zoom_); });
            } else {
                flush();
                Picture glyph = Glyph(layer);
                // The position marks the middle of the glyph's lower edge, so the glyph stands on
                // it.
                Stamp(cairo.get(), glyph, (kLeft + at.x) * detail_ - glyph.width / 2.0,
                      (kAbove + at.y) * detail_ - glyph.height, NumberOf(layer, "alpha", 1));
            }
        }
        flush();
    }
    int left = 0, top = 0;
    painted.picture = canvas.Trimmed(left, top);
    if (painted.picture.Empty()) throw std::runtime_error("nothing to see");
    // The foot, measured in pixels from the corner of the trimmed picture; it can lie outside if
    // nothing was painted near it.
    painted.x = kLeft * detail_ - left;
    painted.y = kAbove * detail_ - top;
    return painted;
}

// Works at kDetail without touching detail_ or zoom_, and anchors the picture at its centre
// instead of a foot. The size is rounded up so that a fractional edge is not cut off, while the
// drawing keeps its exact scale.
Painted Painter::PaintSvg(const std::string& svg) {
    const Drawing drawing(svg);
    const Point size = drawing.Size();
    Painted painted{Picture(int(std::ceil(size.x * kDetail)), int(std::ceil(size.y * kDetail))), size.x * kDetail / 2,
                    size.y * kDetail / 2};
    const Surface surface = SurfaceOf(painted.picture);
    drawing.Paint(PaintOn(surface).get(), size.x * kDetail, size.y * kDetail);
    return painted;
}
