// What can be seen in the world: sprites, meshes, particles. Each writes its triangles in Build(), only after a change.
// Sprites are measured in reference pixels, the world in units: pixels_per_unit says how many make one.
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
    const std::string& SpriteName() const { return name_; }  // as its template says; it is fetched as it comes to life
    void SetSize(const Vec2& units) { Put(size_, units); }   // stretched between its borders
    void SetFill(Fill from, float amount) {
        fill_ = from;
        amount_ = amount;
        Change();
    }
    float FillAmount() const { return amount_; }
    void SetFlip(bool on) { Put(flip_, on); }  // left and right change places
    // Bent, so that it fills what lies between them, in units: top left, top right, bottom left, bottom right. Another
    // picture comes in its own shape again.
    void SetCorners(const std::array<Vec2, 4>& corners) { Put(corners_, corners); }
    void SetPaint(Paint paint) { Put(paint_, paint); }           // Hole: needs a picture
    void SetHalo(std::shared_ptr<Material> halo, float units) {  // its outline, that wide, behind it; none: no halo
        halo_ = std::move(halo);
        Put(halo_width_, units);
    }

    void OnCreated() override;

protected:
    void Build(Pen& pen) override;

private:
    std::shared_ptr<const Sprite> sprite_;
    std::string name_;  // of the sprite: copies and templates know it by that
    Vec2 size_;         // none: its own
    Fill fill_ = Fill::None;
    float amount_ = 1;
    bool flip_ = false;
    Paint paint_ = Paint::Sprite;
    std::shared_ptr<Material> halo_;
    float halo_width_ = 0;
    std::optional<std::array<Vec2, 4>> corners_;
};

// Triangles. All lists but theirs have one entry for each point; other triangles need another mesh.
class Mesh : public Object {
public:
    std::vector<Vec3> points;
    std::vector<Vec2> uvs;
    std::vector<Color> colors;
    std::vector<std::uint16_t> triangles;
    std::vector<std::shared_ptr<const Sprite>> sprites;  // whose texels the uvs mean
    Signal<> OnChanged;                                  // raise it after changing any of them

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

// A swarm of small pictures. Times are seconds, lengths units; pairs are from and to, drawn anew for each particle.
class Particles : public Renderer {
public:
    static void Describe(Fields<Particles>& f);
    std::string sprite;
    float rate = 20;     // a second
    int burst = 0;       // at the start
    float duration = 0;  // of the stream; 0: as long as it is on
    Vec2 life{0.5F, 1}, speed{1, 2}, size{0.2F, 0.3F}, spin;
    Vec2 direction{0, 360};       // degrees, to the left from the right
    Vec2 area;                    // where they start: anywhere in this ellipse
    Vec2 grow{1, 1}, fade{1, 0};  // size and alpha at the start and the end of each life
    Color color, end_color;       // the same
    float gravity = 0, drag = 0;
    bool trail = false;  // what is out already stays behind when it moves

    void Play();  // from the start, as when it is switched on
    void SetEmitting(bool on) { emitting_ = on; }
    void Stop();                                                   // at once
    void CutLives(float seconds);                                  // what is out already lasts no longer than this
    static void FadeAway(const SceneObject& root, float seconds);  // ends the streams of all below, and cuts the lives
    Signal<> OnOver;                                               // nothing more comes, and the last particle is gone

    void OnEnabled() override;
    void Update() override;

protected:
    void Build(Pen& pen) override;

private:
    struct One {
        Vec3 at, speed;
        float left, life, size, turn, spin;
    };
    void Emit();
    bool Streams() const { return emitting_ && rate > 0 && (duration <= 0 || age_ < duration); }
    std::vector<One> all_;
    std::shared_ptr<const Sprite> picture_;
    float due_ = 0, age_ = 0;
    Vec3 was_at_;
    bool emitting_ = true, over_ = false;
};
