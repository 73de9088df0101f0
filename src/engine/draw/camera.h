// Camera: draws a part of the world onto the screen or into a picture.
#pragma once
#include <optional>
#include "engine/draw/device.h"
#include "engine/scene/scene.h"

struct Sprite;
template <class T>
class Fields;

// An orthographic camera that looks along the z axis. Rotations about the x and y axes are ignored.
class Camera : public Behaviour {
public:
    template <class T>
    static void Describe(Fields<T>& f) {
        f.Field("depth", &Camera::depth).Field("size", &Camera::size);
    }
    // A value for `mask`: draws only the layers of the world, 0 to 7. Windows use the higher ones.
    static constexpr std::uint32_t kWorld = 0xFF;

    std::uint32_t mask = ~0U;    // The render layers to draw, one bit each.
    int depth = 0;               // Cameras with a higher depth draw over the others.
    float size = 5;              // Half the height of the visible area, in world units.
    std::optional<Color> clear;  // Background colour. Null: draws over what is already there.
    // The camera draws into this picture instead of the screen. Create it with Sprites::NewRenderTexture().
    std::shared_ptr<const Sprite> picture;

    static std::vector<Camera*> All();  // Enabled cameras, from back to front.
    Vec2 Pixels() const;                // Size of `picture` or of the screen.
    Vec2 ToWorld(Vec2 pixel) const;     // `pixel`: counted from the lower left corner.
    Vec2 ToScreen(Vec2 world) const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Drawing;
    friend class Renderer;
    Affine Eye() const;  // Position and rotation, without the object's scale.
    Rect Seen() const;   // Bounds of the visible area, in world units.
    View Sight() const;
    // Number of this camera's index list: the parameter `list` of Device's functions.
    int list_ = -1;
    // Values of `mask` and Drawing::order_number_ when the index list was built. If one of them changes, the list is
    // rebuilt.
    std::uint32_t listed_mask_ = 0;
    std::uint64_t listed_order_ = 0;
    // The index list has all renderers that overlap this area. The area is larger than the visible one, so that small
    // camera movements need no new list.
    Rect kept_;
    std::vector<std::uint32_t> indices_;
    std::vector<Batch> batches_;
};
