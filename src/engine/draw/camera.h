// Cameras: what of the world is seen, and where on the screen.
#pragma once
#include <optional>
#include "engine/draw/device.h"
#include "engine/scene/scene.h"

struct Sprite;
template <class T>
class Fields;

// Orthographic, looking along z; may turn about z.
class Camera : public Behaviour {
public:
    template <class T>
    static void Describe(Fields<T>& f) {
        f.Field("depth", &Camera::depth).Field("size", &Camera::size);
    }
    static constexpr std::uint32_t kWorld = 0xFF;  // layers 0 to 7; windows have those from 31 down

    std::uint32_t mask = ~0U;               // one bit for each render layer
    int depth = 0;                          // higher ones draw over lower ones
    float size = 5;                         // half the height it shows, in units
    std::optional<Color> clear;             // none: it draws over what is there
    std::shared_ptr<const Sprite> picture;  // instead of the screen: a Sprites::NewPicture, to be shown by others

    static std::vector<Camera*> All();  // from back to front
    Vec2 Pixels() const;                // of what it draws onto
    Vec2 ToWorld(Vec2 pixel) const;     // pixels from the lower left
    Vec2 ToScreen(Vec2 world) const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Drawing;
    friend class Renderer;
    Affine Eye() const;  // where it stands and how it is turned; its object's scale has no say
    Rect Seen() const;   // of the world
    View Sight() const;
    int list_ = -1;
    std::uint32_t listed_mask_ = 0;
    std::uint64_t listed_order_ = 0;
    Rect kept_;  // a little more than it shows: whatever is in here is in its list
    std::vector<std::uint32_t> indices_;
    std::vector<Batch> batches_;
};
