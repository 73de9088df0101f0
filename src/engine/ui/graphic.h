// What a box shows: pictures and texts, in the order of the tree, faded and cut by the boxes above.
#pragma once
#include "engine/draw/drawing.h"
#include "engine/draw/sprites.h"
#include "engine/ui/box.h"

class Graphic : public Renderer, public BoxPart {
public:
    void OnAttached() override { Join(*this); }
    void OnRead() override { NeedsBox(*this); }
    void Arrange(int /*axis*/) override { Change(); }
    void OnLook() override { Change(); }

protected:
    struct Corner {
        Vec2 at, uv;
        Color color;
    };
    virtual void Draw(Pen& pen) = 0;                  // inside the box, around its pivot, by Quad()
    void Quad(Pen& pen, const Corner (&corners)[4]);  // lower left, lower right, upper right, upper left
    void Quad(Pen& pen, const Rect& box, const Rect& uv, const Color& color);
    void Changed() {
        Change();
        if (Where()->box) Where()->box->Changed();
    }
    Box& Mine() const { return *Where()->box; }
    Color Tinted(const Color& c) const;  // by the renderer's colour, and faded as the boxes above are

private:
    void Build(Pen& pen) final;
    float alpha_ = 1;
    std::optional<Rect> clip_;  // of the world
};

class Image : public Graphic {
public:
    enum class Shape { Stretched, Sliced, Fitted };  // sliced: its borders keep their size; fitted: keeps its ratio
    static void Describe(Fields<Image>& f);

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
    Vec2 NativeSize() const;  // of the sprite, in the interface's units
    void UseNativeSize() { Mine().SetSize(NativeSize()); }
    void UseNativePivot();  // so that pictures of one kind stand on the same point

    void OnEnabled() override;
    void OnDisabled() override;

protected:
    void Draw(Pen& pen) override;

private:
    std::shared_ptr<const Sprite> sprite_;  // while it is seen: a closed window leaves its room to others
    std::string name_;  // of the sprite: copies and templates know it by that
    Shape shape_ = Shape::Sliced;
    Fill fill_ = Fill::None;
    float amount_ = 1;
};
