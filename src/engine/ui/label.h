// Label: a text in a box, with the tags of text/rich_text.h. For prices and for names that players chose, set "tags" to
// false in the template: the text is then shown as it is.
//
// Labels also work in the world without a canvas, such as the numbers above pieces. Scale their object by 1 /
// SpriteRenderer::pixels_per_unit there, because text sizes are in pixels of the reference screen.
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

    // These override the style. "", 0 or null: the style's value again.
    const std::string& OwnFont() const { return font_; }
    void SetFont(std::string font) { Set(font_, std::move(font)); }
    void SetIcons(std::string set) { Set(icons_, std::move(set)); }
    void SetSize(float size) { Set(size_, size); }
    float Wanted() const { return size_ > 0 ? size_ : Texts().Style(style_).size; }  // Font size before shrinking.
    void SetInk(std::optional<Color> ink) { Set(ink_, ink); }

    // The text may shrink to this size to fit the box; 0: never shrinks.
    void SetLeastSize(float least) { Set(least_, least); }
    void SetWordGap(float em) { Set(rich_.word_gap, em); }  // Extra width of each space between words.
    void SetAlign(Vec2 align) { Set(align_, align); }       // (0, 1) is the upper left.
    void SetWrap(bool wrap) { Set(wrap_, wrap); }
    void Show(int characters);  // Shows only this many characters, as if typed; -1: all.

    float Size() { return Placed(), used_; }     // Actual font size, after shrinking.
    float FittingSize(float least);              // Largest font size that fits the box, at most Wanted().
    RichText::Extent Preferred(float width);     // Size of the text in a box of this width.
    bool CanWrite(std::string_view text) const;  // True if the font has all these characters.
    const std::string* LinkAt(Vec2 pixel);       // The link at this point of the screen. Null if none.

    // The text after layout, in local coordinates. Code may move and colour the glyphs, and then calls Redraw(). These
    // changes are lost when the text is laid out again: after a change of the label, or by PlaceAnew().
    RichText& Placed();
    RichText& PlaceAnew();
    void Redraw() { Change(); }
    void Renew();  // Lays out the text again, with the current fonts and styles of Texts().

    void OnEnabled() override;
    void Measure(int axis, SizeHint& w) override;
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
    int edition_ = 0;  // Texts().Edition() when the text was shaped. 0: must be shaped again.
    RichText rich_;
    std::vector<std::shared_ptr<Material>> materials_;  // Keeps the materials of the drawn text alive.
};
