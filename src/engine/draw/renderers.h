// Renderers for the world: sprites, meshes and particles. Each writes its triangles in Build(), which is called only
// after a change. Sprites are measured in reference pixels, the world in units: pixels_per_unit converts between them.
#pragma once
#include <array>
#include "engine/draw/drawing.h"
#include "engine/draw/sprites.h"
#include "engine/scene/fields.h"

class SpriteRenderer : public Renderer {
public:
    static inline float pixels_per_unit = 55;

    static void Describe(Fields<SpriteRenderer>& f);
    const std::shared_ptr<const Sprite>& GetSprite() const { return sprite_; }
    void SetSprite(std::shared_ptr<const Sprite> s);
    void SetSprite(std::string_view name) { SetSprite(Sprites::Get(name)); }
    // Name of the sprite. Templates set only the name; OnCreated() then loads the sprite.
    const std::string& SpriteName() const { return name_; }
    // Stretches the sprite to this size, in units. Its borders keep their width. (0, 0): the sprite's own size.
    void SetSize(const Vec2& units) { Put(size_, units); }
    void SetFill(Fill from, float amount) {
        fill_ = from;
        amount_ = amount;
        Change();
    }
    float FillAmount() const { return amount_; }
    // Mirrors the picture horizontally. Its edges stay in place, even if the pivot isn't in the middle.
    void SetFlip(bool on) { Put(flip_, on); }
    // Distorts the sprite so that its corners are at these points, in units: top left, top right, bottom left, bottom
    // right. SetSprite() removes the distortion.
    void SetCorners(const std::array<Vec2, 4>& corners) { Put(corners_, corners); }
    void SetPaint(Paint paint) { Put(paint_, paint); }
    // Draws an outline behind the sprite, `units` wide. `halo`: the outline's material; null: no outline.
    void SetHalo(std::shared_ptr<Material> halo, float units) {
        halo_ = std::move(halo);
        Put(halo_width_, units);
    }

    void OnCreated() override;

protected:
    void Build(Pen& pen) override;

private:
    std::shared_ptr<const Sprite> sprite_;
    std::string name_;
    Vec2 size_;  // (0, 0): the sprite's own size.
    Fill fill_ = Fill::None;
    float amount_ = 1;
    bool flip_ = false;
    Paint paint_ = Paint::Sprite;
    std::shared_ptr<Material> halo_;
    float halo_width_ = 0;
    std::optional<std::array<Vec2, 4>> corners_;
};

// Triangles for a MeshRenderer. All lists except `triangles` have one entry per point. Don't change `triangles` while
// the mesh is shown: set a new mesh instead.
class Mesh : public Object {
public:
    std::vector<Vec3> points;
    std::vector<Vec2> uvs;
    std::vector<Color> colors;
    std::vector<std::uint16_t> triangles;
    // The sprite of each point. `uvs` are positions on the texture page of this sprite.
    std::vector<std::shared_ptr<const Sprite>> sprites;
    Signal<> OnChanged;  // Raise after changing points, uvs, colors or sprites.

    void AddQuad(const Rect& box, const std::shared_ptr<const Sprite>& sprite, const Rect& uv, const Color& color = {});
};

class MeshRenderer : public Renderer {
public:
    static void Describe(Fields<MeshRenderer>& f) {
        DescribeOrder(f);
        DescribeLook(f);
    }
    void SetMesh(std::shared_ptr<Mesh> mesh);

protected:
    void Build(Pen& pen) override;

private:
    std::shared_ptr<Mesh> mesh_;
    Connection changes_;
};

// A particle emitter, for sparks and the like. Times are in seconds, lengths in units. Pairs are ranges: each particle
// gets a random value between the two numbers.
class Particles : public Renderer {
public:
    static void Describe(Fields<Particles>& f);
    std::string sprite;
    float rate = 20;     // Particles per second.
    int burst = 0;       // Particles emitted at the start.
    float duration = 0;  // How long particles are emitted. 0: as long as the emitter is enabled.
    Vec2 life{0.5F, 1}, speed{1, 2}, size{0.2F, 0.3F}, spin;
    Vec2 direction{0, 360};  // In degrees, counterclockwise; 0 is to the right.
    // Particles start inside an ellipse of this half width and half height.
    Vec2 area;
    // Not ranges: `grow` is a factor for the size, `fade` a factor for the alpha. The first number applies at the start
    // of each particle's life, the second at the end.
    Vec2 grow{1, 1}, fade{1, 0};
    Color color, end_color;  // Colours at the start and at the end of each particle's life.
    float gravity = 0, drag = 0;
    bool trail = false;  // True: emitted particles stay behind when the emitter moves.

    void Play();  // Restarts the emitter. Called automatically when the emitter is enabled.
    void SetEmitting(bool on) { emitting_ = on; }
    void Stop();  // Stops emitting and removes all particles.
    // Removes the present particles within `seconds`.
    void RemoveWithin(float seconds);
    // For all emitters in `root` and its descendants: stops emitting, and removes the particles within `seconds`.
    static void FadeAway(const SceneObject& root, float seconds);
    // Raised when emitting has ended and the last particle has disappeared.
    Signal<> OnEnded;

    void OnEnabled() override;
    void Update() override;

protected:
    void Build(Pen& pen) override;

private:
    struct Particle {
        Vec3 at, speed;
        float left, life, size, turn, spin;
    };
    void Emit();
    bool Streams() const { return emitting_ && rate > 0 && (duration <= 0 || age_ < duration); }
    std::vector<Particle> all_;
    std::shared_ptr<const Sprite> picture_;
    float particles_due_ = 0, age_ = 0;
    Vec3 last_position_;
    bool emitting_ = true, over_ = false;
};
