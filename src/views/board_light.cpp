#include "views/board_light.h"

namespace {
constexpr int kColumns = 16, kRows = 9;

// The strength of the light from one corner, from 0 to 1, at the distance `way` from this corner. `way` is in widths of
// the screen.
float LightStrength(Vec2 way) {
    const float far = std::min(way.Length() / 0.94F, 1.0F);
    return far < 0.5F ? std::lerp(1.0F, 0.38F, far * 2) : std::lerp(0.38F, 0.0F, far * 2 - 1);
}

Color At(float x, float y) {  // `x`, `y`: 0 to 1, from the upper left corner.
    constexpr Color kWarm{1, 0.94F, 0.67F, 0.24F}, kCool{0.08F, 0.2F, 0.35F, 0.14F};
    constexpr float kTall = static_cast<float>(kRows) / kColumns;
    const float warm = kWarm.a * LightStrength({x, y * kTall}),
                cool = kCool.a * LightStrength({1 - x, (1 - y) * kTall});
    const float both = cool + warm * (1 - cool);  // Combined alpha: the cool shade is over the warm light.
    if (both < 1e-4F) return {1, 1, 1, 0};
    Color mixed = kWarm + (kCool - kWarm) * (cool / both);
    mixed.a = both;
    return mixed;
}

std::shared_ptr<Mesh> MakeLight() {
    const auto white = Sprites::Get("ui_plain");
    if (!white) return nullptr;
    const Vec2 texel = white->uv.At({0.5F, 0.5F});
    auto mesh = New<Mesh>();
    for (int row = 0; row <= kRows; ++row)
        for (int column = 0; column <= kColumns; ++column) {
            const float x = static_cast<float>(column) / kColumns, y = static_cast<float>(row) / kRows;
            mesh->points.push_back({x - 0.5F, 0.5F - y});
            mesh->uvs.push_back(texel);
            mesh->colors.push_back(At(x, y));
            mesh->sprites.push_back(white);
            if (row == kRows || column == kColumns) continue;
            const int at = row * (kColumns + 1) + column;
            for (const int corner : {0, 1, kColumns + 1, kColumns + 1, 1, kColumns + 2})
                mesh->triangles.push_back(static_cast<std::uint16_t>(at + corner));
        }
    return mesh;
}
}  // namespace

void BoardLight::OnCreated() {
    constexpr int kOverTheBoard = 1;
    auto* light = Owner()->Add<MeshRenderer>();
    light->SetMesh(MakeLight());
    light->SetSortingLayer(kOverTheBoard);
}

void BoardLight::LateUpdate() {
    if (!camera_) return;
    const float height = camera_->size * 2;
    const Vec2 sight{height * Drawing::screen.x / Drawing::screen.y, height};
    if (std::exchange(sight_, sight) != sight) Owner()->SetScale({sight.x, sight.y, 1});
}
