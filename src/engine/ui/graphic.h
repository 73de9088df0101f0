// Graphic: base class of the images and texts in boxes. The box and its parents set the alpha and the clipping. On a
// Canvas, graphics are drawn in the order of the object tree.
#pragma once
#include "engine/draw/drawing.h"
#include "engine/draw/sprites.h"
#include "engine/ui/box.h"

class Graphic : public Renderer, public BoxPart {
public:
    void OnAttached() override { Join(*this); }
    void OnRead() override { NeedsBox(*this); }
    void Arrange(int /*axis*/) override { Change(); }
    void OnAppearanceChanged() override { Change(); }

protected:
    struct Corner {
        Vec2 at, uv;
        Color color;
    };
    // Draws the graphic with Quad(), in local coordinates: the box's pivot is at (0, 0).
    virtual void Draw(Pen& pen) = 0;
    void Quad(Pen& pen, const Corner (&corners)[4]);  // Corners: lower left, lower right, upper right, upper left.
    void Quad(Pen& pen, const Rect& box, const Rect& uv, const Color& color);
    void Changed() {
        Change();
        if (Owner()->box) Owner()->box->Changed();
    }
    Box& Mine() const { return *Owner()->box; }
    Color Tinted(const Color& c) const;  // `c`, multiplied by the renderer's colour and the alpha of the boxes.

private:
    void Build(Pen& pen) final;
    float alpha_ = 1;
    std::optional<Rect> clip_;  // In world units.
};

class Image : public Graphic {
public:
    // Sliced: borders keep their size. Fitted: keeps the ratio of width to height.
    enum class Shape { Stretched, Sliced, Fitted };
    static void Describe(Fields<Image>& f);

    // Can be null while the image is disabled. NativeSize() is (0, 0) then.
    const std::shared_ptr<const Sprite>& GetSprite() const { return sprite_; }
    void SetSprite(std::shared_ptr<const Sprite> sprite);
    void SetSprite(std::string_view name) { SetSprite(Sprites::Get(name)); }
    void SetShape(Shape shape) {
        shape_ = shape;
        Change();
    }
    void SetFill(Fill from, float amount) {
        fill_ = from;
        amount_ = amount;
        Change();
    }
    float FillAmount() const { return amount_; }
    void SetFillAmount(float amount) {
        amount_ = amount;
        Change();
    }
    Vec2 NativeSize() const;  // Size of the sprite, in the units of boxes.
    void UseNativeSize() { Mine().SetSize(NativeSize()); }
    void UseNativePivot();  // Uses the sprite's pivot, so that pictures of the same kind line up.

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    void Draw(Pen& pen) override;

private:
    // Null while disabled, so that closed windows free their space on the texture pages.
    std::shared_ptr<const Sprite> sprite_;
    std::string name_;  // Name of the sprite. OnEnabled() loads the sprite by this name.
    Shape shape_ = Shape::Sliced;
    Fill fill_ = Fill::None;
    float amount_ = 1;
};
