// A text in a box. It may stand anywhere in the world, without a canvas, as the numbers above pieces do: there its
// object is scaled by 1 / SpriteRenderer::pixels_per_unit, since text sizes are pixels of the reference screen.
#pragma once
#include "engine/text/rich_text.h"
#include "engine/ui/graphic.h"

class Label : public Graphic {
public:
    static void Describe(Fields<Label>& f);

    const std::string& Text() const { return text_; }
    void SetText(std::string text);
    int Style() const { return style_; }
    void SetStyle(int style) {
        style_ = style;
        Renew();
    }
    void SetFont(std::string font) {
        font_ = std::move(font);
        Renew();
    }  // instead of the style's; empty: the style's
    void SetIcons(std::string set) {
        icons_ = std::move(set);
        Renew();
    }
    void SetInk(std::optional<Color> ink) {
        ink_ = ink;
        Renew();
    }  // instead of the style's colour
    void SetWordGap(float em) {
        rich_.word_gap = em;
        Renew();
    }
    void SetAlign(Vec2 align) {
        align_ = align;
        Replace();
    }  // (0, 1) is the upper left
    void SetWrap(bool wrap) {
        wrap_ = wrap;
        Renew();
    }
    float Size();  // as it stands, shrunk ones included
    void SetSize(float size) {
        size_ = size;
        Renew();
    }  // 0: the style's
    void SetLeastSize(float least) {
        least_ = least;
        Renew();
    }                           // shrinks to this to fit its box; 0: never
    void Show(int characters);  // typing: only the first so many; -1: all

    Vec2 Preferred(Vec2 box) { return Shaped().Measure(box.x, Wanted()).size; }
    const std::string* LinkAt(Vec2 pixel);  // on the screen

    // Characters, lines and glyphs, around the box's pivot. Glyphs may be bent and coloured, followed by Redraw(): that
    // lasts until the text is placed anew.
    RichText& Placed();
    void Redraw() { Change(); }

    void OnEnabled() override;
    void Measure(int axis, Wish& w) override;
    void Arrange(int axis) override;
    void Renew() {
        edition_ = 0;
        Changed();
    }  // lays out anew, as after a change of Texts()

protected:
    void Draw(Pen& pen) override;

private:
    TextStyle Look() const;
    RichText& Shaped();
    float Wanted() const { return size_ > 0 ? size_ : Texts().Style(style_).size; }
    void DrawLetter(Pen& pen, const RichText::Glyph& g, const TextLayer& layer);
    void DrawIcon(Pen& pen, const RichText::Glyph& g);
    void Replace() {
        placed_ = false;
        Change();
    }

    std::string text_, font_, icons_;
    int style_ = 0, shown_ = -1;
    float size_ = 0, least_ = 0, used_ = 0;
    std::optional<Color> ink_;
    Vec2 align_{0.5F, 0.5F};
    bool tags_ = true, wrap_ = true;  // tags_ off: names and other texts of players
    bool placed_ = false;
    int edition_ = 0;  // of Texts() that shaped it
    RichText rich_;
    std::vector<std::shared_ptr<Material>> inks_;  // one for each layer's thickness
};
