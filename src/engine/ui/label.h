// A text in a box. A template's "tags": false makes it a plain one, for prices and for names that players chose.
// It may stand anywhere in the world, without a canvas, as the numbers above pieces do: there its object is scaled by
// 1 / SpriteRenderer::pixels_per_unit, since text sizes are pixels of the reference screen.
#pragma once
#include "engine/text/rich_text.h"
#include "engine/ui/graphic.h"

class Label : public Graphic {
public:
    static void Describe(Fields<Label>& f);

    const std::string& Text() const { return text_; }
    void SetText(std::string text) { Set(text_, std::move(text)); }
    int Style() const { return style_; }
    void SetStyle(int style) { Set(style_, style); }

    // Instead of the style's, until they are taken back by "", 0 or none.
    const std::string& OwnFont() const { return font_; }
    void SetFont(std::string font) { Set(font_, std::move(font)); }
    void SetIcons(std::string set) { Set(icons_, std::move(set)); }
    void SetSize(float size) { Set(size_, size); }
    float Wanted() const { return size_ > 0 ? size_ : Texts().Style(style_).size; }  // where there is room
    void SetInk(std::optional<Color> ink) { Set(ink_, ink); }

    void SetLeastSize(float least) { Set(least_, least); }  // shrinks to this to fit its box; 0: never
    void SetWordGap(float em) { Set(rich_.word_gap, em); }  // added to each blank
    void SetAlign(Vec2 align) { Set(align_, align); }       // (0, 1) is the upper left
    void SetWrap(bool wrap) { Set(wrap_, wrap); }
    void Show(int characters);  // typing: only the first so many; -1: all

    float Size() { return Placed(), used_; }     // as it stands, shrunk ones included
    float FittingSize(float least);              // the largest, up to its own, that fits its box
    RichText::Extent Preferred(float width);     // what the text takes in a box that wide
    bool CanWrite(std::string_view text) const;  // its font has every character
    const std::string* LinkAt(Vec2 pixel);       // on the screen

    // Characters, lines and glyphs, around the box's pivot, laid out now if need be. Glyphs may be bent and coloured,
    // followed by Redraw(): that lasts until the text is placed anew, by itself after a change or by PlaceAnew().
    RichText& Placed();
    RichText& PlaceAnew();
    void Redraw() { Change(); }
    void Renew();  // lays out anew, as after a change of Texts()

    void OnEnabled() override;
    void Measure(int axis, Wish& w) override;
    void Arrange(int axis) override;

protected:
    void Draw(Pen& pen) override;

private:
    template <class T>
    void Set(T& field, T value) {
        if (field == value) return;
        field = std::move(value);
        Renew();
    }
    TextStyle Look() const;
    RichText& Shaped();
    void DrawLetter(Pen& pen, const RichText::Glyph& g, const TextLayer& layer);
    void DrawIcon(Pen& pen, const RichText::Glyph& g);

    std::string text_, font_, icons_;
    int style_ = 0, shown_ = -1;
    float size_ = 0, least_ = 0, used_ = 0;
    std::optional<Color> ink_;
    Vec2 align_{0.5F, 0.5F};
    bool tags_ = true, wrap_ = true;
    bool placed_ = false;
    int edition_ = 0;  // of Texts() that shaped it
    RichText rich_;
    std::vector<std::shared_ptr<Material>> inks_;  // one for each layer's thickness
};
