#include "engine/ui/graphic.h"

static const InTemplates<Image> image("Image");

// ---- what all share

void Graphic::Build(Pen& pen) {
    const Box* box = Where()->box;
    if (!box) return;
    const Box::Fading faded = box->Faded();
    alpha_ = faded.own;
    pen.alpha = faded.together;
    clip_ = box->Clip();
    if (alpha_ > 0 && !(clip_ && (clip_->left >= clip_->right || clip_->bottom >= clip_->top))) Draw(pen);
}

Color Graphic::Tinted(const Color& c) const { return (c * GetColor()).Faded(alpha_); }

// What lies beyond the clip is cut off here, so that lists and texts share one batch with all else.
void Graphic::Quad(Pen& pen, const Corner (&corners)[4]) {
    const auto point = [&](const Corner& c) { pen.Point(Vec3(c.at), c.uv.x, c.uv.y, Pen::Pack(c.color)); };
    const auto quad = [&](const Corner& a, const Corner& b, const Corner& c, const Corner& d) {  // round the edge
        point(d);
        point(c);
        point(a);
        point(b);
    };
    if (!clip_) return quad(corners[0], corners[1], corners[2], corners[3]);

    static std::vector<Corner> edge, next;
    edge.assign(std::begin(corners), std::end(corners));
    const Affine& world = Where()->World();
    const auto cut = [&](auto depth) {  // keeps what is not below 0
        next.clear();
        for (std::size_t i = 0; i < edge.size(); ++i) {
            const Corner &a = edge[i], &b = edge[(i + 1) % edge.size()];
            const float at_a = depth(world * Vec3(a.at)), at_b = depth(world * Vec3(b.at));
            if (at_a >= 0) next.push_back(a);
            if ((at_a >= 0) == (at_b >= 0)) continue;
            const float k = at_a / (at_a - at_b);
            next.push_back({a.at + (b.at - a.at) * k, a.uv + (b.uv - a.uv) * k, a.color + (b.color - a.color) * k});
        }
        edge.swap(next);
    };
    cut([&](const Vec3& p) { return p.x - clip_->left; });
    cut([&](const Vec3& p) { return clip_->right - p.x; });
    cut([&](const Vec3& p) { return p.y - clip_->bottom; });
    cut([&](const Vec3& p) { return clip_->top - p.y; });
    for (std::size_t i = 1; i + 1 < edge.size(); i += 2)
        quad(edge[0], edge[i], edge[i + 1], edge[std::min(i + 2, edge.size() - 1)]);
}
void Graphic::Quad(Pen& pen, const Rect& b, const Rect& uv, const Color& color) {
    Quad(pen, {{b.Low(), {uv.left, uv.bottom}, color},
               {{b.right, b.bottom}, {uv.right, uv.bottom}, color},
               {b.High(), {uv.right, uv.top}, color},
               {{b.left, b.top}, {uv.left, uv.top}, color}});
}

// ---- pictures

void Image::Describe(Fields<Image>& f) {
    DescribeLook(f);
    f.Field("sprite", &Image::name_)
        .Field("shape", &Image::shape_)
        .Field("fill", &Image::fill_)
        .Field("amount", &Image::amount_);
}
void Image::OnCreated() {
    if (!sprite_ && !name_.empty()) SetSprite(name_);
}
void Image::SetSprite(std::shared_ptr<const Sprite> sprite) {
    sprite_ = std::move(sprite);
    name_ = sprite_ ? sprite_->name : "";
    SetPicture(sprite_ ? sprite_->picture : 0);
}
Vec2 Image::NativeSize() const { return sprite_ ? sprite_->box.Size() : Vec2{}; }

void Image::UseNativePivot() {
    if (!sprite_) return;
    const Vec2 size = NativeSize(), low = sprite_->box.Low();
    Mine().SetPivot({-low.x / size.x, -low.y / size.y});
}

void Image::Draw(Pen& pen) {
    if (!sprite_) return;
    Rect box = Mine().Inside();
    if (shape_ == Shape::Fitted) {
        const Vec2 own = NativeSize(), middle = box.At({0.5F, 0.5F});
        const Vec2 half = own * (std::min(box.Size().x / own.x, box.Size().y / own.y) / 2);
        box = Rect::Of(middle - half, middle + half);
    }
    pen.Use(sprite_->page);
    const Color color = Tinted({});
    SpritePiece pieces[9];
    const int n = Stretch(*sprite_, box, shape_ == Shape::Sliced ? 1.0F : 0.0F, PartOf(box, fill_, amount_), pieces);
    for (int i = 0; i < n; ++i) Quad(pen, pieces[i].box, pieces[i].uv, color);
}
