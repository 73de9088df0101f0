#include "engine/draw/renderers.h"
#include <span>
#include "engine/base/clock.h"
#include "engine/system/random.h"
#include "engine/ui/box.h"

static const InTemplates<SpriteRenderer> sprite_renderer("SpriteRenderer");
static const InTemplates<MeshRenderer> mesh_renderer("MeshRenderer");
static const InTemplates<Particles> particles("Particles");
static const InTemplates<SortingGroup> sorting_group("SortingGroup");
static const InTemplates<Canvas, SortingGroup> canvas("Canvas");
static const InTemplates<Camera> camera("Camera");

// In a window, boxes clip and fade the sprites and particles inside them. Sets the clip and the shared alpha in `pen`,
// and returns the alpha for this renderer alone.
static float ObeyBoxes(const SceneObject& o, Pen& pen) {
    const SceneObject* in = &o;
    while (in && !in->box) in = in->Parent();
    if (!in) return 1;
    const Box::Fading faded = in->box->Faded();
    pen.alpha = faded.together;
    if (const auto clip = in->box->Clip(in != &o)) {
        const auto own = [&](Vec2 p) { return pen.World().LocalPoint(p).value_or(Vec2{}); };
        const Vec2 a = own(clip->Low()), b = own(clip->High());
        pen.clip = Rect::Of(a, a).With(b);
    }
    return faded.own;
}

void SpriteRenderer::Describe(Fields<SpriteRenderer>& f) {
    DescribeOrder(f);
    DescribeLook(f);
    f.Field("sprite", &SpriteRenderer::name_)
        .Field("size", &SpriteRenderer::size_)
        .Field("fill", &SpriteRenderer::fill_)
        .Field("amount", &SpriteRenderer::amount_)
        .Field("flip", &SpriteRenderer::flip_);
}
void SpriteRenderer::OnCreated() {
    if (!sprite_ && !name_.empty()) SetSprite(name_);
}
void SpriteRenderer::SetSprite(std::shared_ptr<const Sprite> s) {
    sprite_ = std::move(s);
    name_ = sprite_ ? sprite_->name : "";
    corners_.reset();
    SetPicture(sprite_ ? sprite_->picture : 0);
}

void SpriteRenderer::Build(Pen& pen) {
    if (!sprite_) return;
    const Sprite& s = *sprite_;
    const float unit = 1 / pixels_per_unit;
    const Vec2 own = s.box.Size() * unit, size = size_ == Vec2{} ? own : size_;
    const Vec2 stretch{size.x / own.x * unit, size.y / own.y * unit};
    const Rect box{s.box.left * stretch.x, s.box.bottom * stretch.y, s.box.right * stretch.x, s.box.top * stretch.y};
    const std::uint32_t color = Pen::Pack(GetColor().Faded(ObeyBoxes(*Owner(), pen)));
    pen.Use(s.page, paint_);
    if (corners_) {
        const auto& c = *corners_;
        return pen.Quad({c[0], c[1], c[2], c[3]}, s.uv, color);
    }
    SpritePiece pieces[9];
    const int n = Stretch(s, box, unit, PartOf(box, fill_, amount_), pieces);
    if (flip_)
        for (auto& [at, uv] : std::span(pieces, n))
            uv = {s.uv.left + s.uv.right - uv.left, uv.bottom, s.uv.left + s.uv.right - uv.right, uv.top};
    const auto draw = [&](Vec2 by) {
        for (const auto& [at, uv] : std::span(pieces, n))
            pen.Quad({at.left + by.x, at.bottom + by.y, at.right + by.x, at.top + by.y}, uv, color);
    };
    if (halo_) {
        pen.Use(halo_);
        for (const Vec2 way : {Vec2{0, 1}, {0.87F, 0.5F}, {0.87F, -0.5F}, {0, -1}, {-0.87F, -0.5F}, {-0.87F, 0.5F}})
            draw(way * halo_width_);
        pen.Use(SharedMaterial());
    }
    draw({});
}

void Mesh::AddQuad(const Rect& box, const std::shared_ptr<const Sprite>& sprite, const Rect& uv, const Color& color) {
    const auto n = static_cast<std::uint16_t>(points.size());
    points.insert(points.end(),
                  {{box.left, box.top}, {box.right, box.top}, {box.left, box.bottom}, {box.right, box.bottom}});
    uvs.insert(uvs.end(), {{uv.left, uv.top}, {uv.right, uv.top}, {uv.left, uv.bottom}, {uv.right, uv.bottom}});
    colors.insert(colors.end(), 4, color);
    sprites.insert(sprites.end(), 4, sprite);
    for (const int i : {0, 1, 2, 2, 1, 3}) triangles.push_back(static_cast<std::uint16_t>(n + i));
}
void MeshRenderer::SetMesh(std::shared_ptr<Mesh> mesh) {
    mesh_ = std::move(mesh);
    triangles_ = nullptr;
    changes_ = mesh_ ? Connection(mesh_->OnChanged.Connect(this, [this] { Change(); })) : Connection();
    Change();
}
void MeshRenderer::Build(Pen& pen) {
    if (!mesh_) return;
    const Color& all = GetColor();
    pen.triangles = &mesh_->triangles;
    for (std::size_t i = 0; i < mesh_->points.size(); ++i) {
        pen.Use(mesh_->sprites[i] ? mesh_->sprites[i]->page : 0);
        pen.Point(mesh_->points[i], mesh_->uvs[i].x, mesh_->uvs[i].y, Pen::Pack(mesh_->colors[i] * all));
    }
}

// Limit for each emitter, so that a wrong number in a template can't freeze the game.
constexpr int kMostParticles = 2000;

void Particles::Describe(Fields<Particles>& f) {
    DescribeOrder(f);
    DescribeLook(f);
    f.Field("sprite", &Particles::sprite)
        .Field("rate", &Particles::rate)
        .Field("burst", &Particles::burst)
        .Field("duration", &Particles::duration)
        .Field("life", &Particles::life)
        .Field("speed", &Particles::speed)
        .Field("size", &Particles::size)
        .Field("spin", &Particles::spin)
        .Field("direction", &Particles::direction)
        .Field("area", &Particles::area)
        .Field("grow", &Particles::grow)
        .Field("fade", &Particles::fade)
        .Field("color", &Particles::color)
        .Field("end_color", &Particles::end_color)
        .Field("gravity", &Particles::gravity)
        .Field("drag", &Particles::drag)
        .Field("trail", &Particles::trail);
}
void Particles::OnEnabled() {
    Renderer::OnEnabled();
    Play();
}
void Particles::Play() {
    picture_ = Sprites::Get(sprite);
    all_.clear();
    particles_due_ = age_ = 0;
    emitting_ = true;
    over_ = false;
    for (int i = std::min(burst, kMostParticles); i > 0; --i) Emit();
    Change();
}
void Particles::Emit() {
    if (std::ssize(all_) >= kMostParticles) return;
    Random& random = Random::Shared();
    const auto pick = [&](Vec2 range) { return random.Float(range.x, range.y); };
    constexpr float kDegree = 0.01745329F;
    const float turn = pick(direction) * kDegree, place = pick({0, 360}) * kDegree, out = std::sqrt(pick({0, 1}));
    const float length = pick(life);
    all_.push_back({{area.x * out * std::cos(place), area.y * out * std::sin(place)},
                    Vec3{std::cos(turn), std::sin(turn)} * pick(speed),
                    length,
                    length,
                    pick(size),
                    pick({0, spin == Vec2{} ? 0.0F : 360.0F}),
                    pick(spin)});
}
void Particles::Update() {
    const auto dt = static_cast<float>(Clock::Delta());
    if (dt == 0 || (over_ && !Streams())) return;
    const Vec3 at = trail ? Owner()->WorldPosition() : Vec3();
    const Vec3 moved = age_ > 0 ? at - last_position_ : Vec3();
    last_position_ = at;
    const float keep = std::exp(-drag * dt);
    for (Particle& p : all_) {
        p.left -= dt;
        p.speed = p.speed * keep;
        p.speed.y += gravity * dt;
        p.at = p.at + p.speed * dt - moved;
        p.turn += p.spin * dt;
    }
    std::erase_if(all_, [](const Particle& p) { return p.left <= 0; });
    age_ += dt;
    particles_due_ = std::min(particles_due_ + (Streams() ? rate * dt : 0), static_cast<float>(kMostParticles));
    for (; particles_due_ >= 1; --particles_due_) Emit();
    Change();
    over_ = all_.empty() && !Streams();
    if (over_) OnEnded();
}
void Particles::Stop() {
    emitting_ = false;
    all_.clear();
    Change();
}
void Particles::RemoveWithin(float seconds) {
    for (Particle& p : all_) p.left = std::min(p.left, seconds);
}
void Particles::FadeAway(const SceneObject& root, float seconds) {
    for (Particles* p : root.AllBelow<Particles>(true)) {
        p->SetEmitting(false);
        p->RemoveWithin(seconds);
    }
}
void Particles::Build(Pen& pen) {
    if (!picture_) return;
    const Color all = GetColor().Faded(ObeyBoxes(*Owner(), pen));
    pen.Use(picture_->page);
    const Vec2 shape = picture_->box.Size() * (0.5 / std::max(picture_->box.Size().x, picture_->box.Size().y));
    for (const Particle& p : all_) {
        if (pen.clip && !pen.clip->Has(p.at.Flat())) continue;
        const float gone = 1 - p.left / p.life, full = p.size * (grow.x + (grow.y - grow.x) * gone);
        const Color now = all * (color + (end_color - color) * gone).Faded(fade.x + (fade.y - fade.x) * gone);
        const float turn = p.turn * 0.01745329F;
        const Vec3 right = Vec3{std::cos(turn), std::sin(turn)} * (full * shape.x),
                   up = Vec3{-std::sin(turn), std::cos(turn)} * (full * shape.y);
        pen.Quad({p.at - right + up, p.at + right + up, p.at - right - up, p.at + right - up}, picture_->uv,
                 Pen::Pack(now));
    }
}
