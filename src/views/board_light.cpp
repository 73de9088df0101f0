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
    if (!camera_) return;
    const float height = camera_->size * 2;
    const Vec2 sight{height * Drawing::screen.x / Drawing::screen.y, height};
    if (std::exchange(sight_, sight) == sight) return;
    for (auto* light : Where()->AllBelow<SpriteRenderer>()) light->SetSize(sight * 1.03);  // its rim fades
}
