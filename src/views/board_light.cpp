#include "views/board_light.h"

void BoardLight::OnCreated() {
    constexpr int kOverTheBoard = 1;
    const auto add = [&](const char* sprite, float alpha, float side) {
        auto* light = Where()->AddChild(sprite)->Add<SpriteRenderer>();
        light->SetSprite(sprite);
        light->SetColor({1, 1, 1, alpha});
        light->SetSortingLayer(kOverTheBoard);
        light->Where()->SetScale({side, side, 1});
    };
    add("warm_light", 0.24F, 1);
    add("cool_shade", 0.14F, -1);
}

void BoardLight::LateUpdate() {
    if (!camera_ || (std::exchange(height_, camera_->size * 2) == camera_->size * 2 &&
                     std::exchange(screen_, Drawing::screen) == Drawing::screen))
        return;
    const Vec2 size = Vec2{height_ * Drawing::screen.x / Drawing::screen.y, height_} * 1.03;  // its rim fades
    for (auto* light : Where()->AllBelow<SpriteRenderer>()) light->SetSize(size);
}
