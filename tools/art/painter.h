// Paints recipes. A recipe is a list of layers, back to front; art/README.md tells what a layer may say.
#pragma once
#include "glyphs.h"
#include "parts.h"

constexpr double kDetail = 1.5;       // pixels of a picture for one reference pixel,
constexpr double kDetailLarge = 1.2;  // and for buildings of 2 x 2 cells, which are large

struct Painted {
    Picture picture;
    double x = 0, y = 0;  // where the foot lies in it, in its pixels from the upper left corner
    double detail = kDetail;
};

class Painter {
public:
    // Not for several threads at once; several painters may work side by side. What is too tall for its cells is
    // painted smaller.
    Painted Paint(const Wishes& layers);
    static Painted PaintSvg(const std::string& svg);  // whole, untrimmed, its foot in the middle

private:
    GlyphBook glyphs_;
    double detail_ = kDetail, zoom_ = 1;

    Painted PaintOnce(const Wishes& layers);
    void PaintShapes(cairo_t* on, const std::string& shapes) const;
    Picture Glyph(const Wishes& layer);
    void Medal(cairo_t* on, const Wishes& layer);
};
