#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/sprites.h"

void Camera::OnEnabled() {
    for (list_ = 0;
         std::any_of(Drawing::cameras_.begin(), Drawing::cameras_.end(), [&](Camera* c) { return c->list_ == list_; });)
        ++list_;
    listed_order_ = 0;
    Drawing::cameras_.push_back(this);
}
void Camera::OnDisabled() { std::erase(Drawing::cameras_, this); }

std::vector<Camera*> Camera::All() {
    auto all = Drawing::cameras_;
    std::sort(all.begin(), all.end(), [](const Camera* a, const Camera* b) {
        return std::pair(a->depth, a->Id() >> 24) < std::pair(b->depth, b->Id() >> 24);
    });
    return all;
}
Affine Camera::Eye() const {
    const Affine& w = Owner()->World();
    const float turn = std::atan2(w.x.y, w.x.x), cos = std::cos(turn), sin = std::sin(turn);
    return {{cos, sin}, {-sin, cos}, {0, 0, 1}, w.at.Flat()};
}
Rect Camera::Seen() const {
    const Affine eye = Eye();
    const float cos = std::abs(eye.x.x), sin = std::abs(eye.x.y), across = size * Pixels().x / Pixels().y;
    const Vec2 middle = eye.at.Flat(), half{cos * across + sin * size, sin * across + cos * size};
    return Rect::Of(middle - half, middle + half);
}
View Camera::Sight() const {
    const Affine eye = Eye();
    // Textures begin with the top row, so pictures are drawn upside down.
    const float across = size * Pixels().x / Pixels().y, up = picture ? -size : size;
    View view{{eye.x.x / across, eye.x.y / across, 0}, {eye.y.x / up, eye.y.y / up, 0}, Pixels().y / 2 / size};
    view.across[2] = -(view.across[0] * eye.at.x + view.across[1] * eye.at.y);
    view.up[2] = -(view.up[0] * eye.at.x + view.up[1] * eye.at.y);
    return view;
}
Vec2 Camera::Pixels() const { return picture ? picture->box.Size() : Drawing::screen; }
Vec2 Camera::ToWorld(Vec2 pixel) const {
    return (Eye() * Vec3((pixel - Pixels() * 0.5) * (2 * size / Pixels().y))).Flat();
}
Vec2 Camera::ToScreen(Vec2 world) const {
    return Eye().Back(Vec3(world)).Flat() * (Pixels().y / (2 * size)) + Pixels() * 0.5;
}
