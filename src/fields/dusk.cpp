#include "fields/dusk.h"
#include "board/board_definition.h"
#include "engine/base/clock.h"

namespace {
// The phases of the effect, in seconds.
constexpr double kFadeInSeconds = 0.15, kFadeOutStart = 0.85, kTotalSeconds = 1.5, kPointFadeSeconds = 0.3;
constexpr float kLightMargin = 1.8F;  // How far the light reaches beyond the fog, in cells.
constexpr Color kDusk{0.11F, 0.13F, 0.44F, 0.5F};

float Smooth(double share) {
    const auto x = static_cast<float>(std::clamp(share, 0.0, 1.0));
    return x * x * (3 - 2 * x);
}

// Positions of the mesh's grid lines, in cells: close together near the fog, and one far outside on each side.
std::vector<float> Lines(int from, int to) {
    constexpr float kFar = 60, kStep = 0.5F;
    std::vector<float> lines{static_cast<float>(from) - kFar};
    for (float at = static_cast<float>(from) - 2; at <= static_cast<float>(to) + 2; at += kStep) lines.push_back(at);
    lines.push_back(static_cast<float>(to) + kFar);
    return lines;
}
}  // namespace

void Dusk::Fall(const BoardDefinitionComponent& board, const std::vector<BoardPosition>& cells,
                const std::function<double(Vec2)>& lit) {
    const auto plain = Sprites::Get("ui_plain");
    if (cells.empty() || !plain) return;
    const Vec2 texel = (plain->uv.Low() + plain->uv.High()) * 0.5;
    const Vec2 zero = board.GetSectorWorldPosition(0, 0).Flat();
    const Vec2 right = board.GetSectorWorldPosition(1, 0).Flat() - zero,
               up = board.GetSectorWorldPosition(0, 1).Flat() - zero;
    auto& dusk = *Scene::Add("Dusk")->Add<Dusk>();
    dusk.mesh_ = New<Mesh>();

    const auto light = [&](Vec2 at) {
        float away = kLightMargin;
        for (const auto& cell : cells) {
            const float left = static_cast<float>(cell.X), low = static_cast<float>(cell.Y);
            const Vec2 near{std::clamp(at.x, left, left + 1), std::clamp(at.y, low, low + 1)};
            away = std::min(away, (at - near).Length());
        }
        return Smooth(1 - away / kLightMargin);
    };
    const auto [left, far_right] = std::ranges::minmax(cells, {}, &BoardPosition::X);
    const auto [low, high] = std::ranges::minmax(cells, {}, &BoardPosition::Y);
    const auto xs = Lines(left.X, far_right.X + 1), ys = Lines(low.Y, high.Y + 1);
    std::vector<Point> grid;
    for (const float x : xs)
        for (const float y : ys) grid.push_back({light({x, y}), lit(zero + right * x + up * y)});
    for (std::size_t i = 1; i < xs.size(); ++i)
        for (std::size_t j = 1; j < ys.size(); ++j) {
            dusk.mesh_->AddQuad({}, plain, {texel.x, texel.y, texel.x, texel.y});
            std::size_t point = dusk.mesh_->points.size() - 4;
            for (const auto& [x, y] : {std::pair{i - 1, j}, {i, j}, {i - 1, j - 1}, {i, j - 1}}) {
                dusk.mesh_->points[point++] = Vec3(zero + right * xs[x] + up * ys[y]);
                dusk.points_.push_back(grid[x * ys.size() + y]);
            }
        }
    auto* shown = dusk.Owner()->Add<MeshRenderer>();
    shown->SetMesh(dusk.mesh_);
    shown->SetSortingOrder(BoardLayer::GetDefaultLayerIndexBy({0, 0, BoardLayer::FX}, board.Width, board.Height) - 1);
    dusk.Update();
}

void Dusk::Update() {
    seconds_ += Clock::Delta();
    if (seconds_ >= kTotalSeconds) return Owner()->Destroy();
    const float dark =
        Smooth(seconds_ / kFadeInSeconds) * (1 - Smooth((seconds_ - kFadeOutStart) / (kTotalSeconds - kFadeOutStart)));
    for (std::size_t i = 0; i < points_.size(); ++i)
        mesh_->colors[i] =
            kDusk.Faded(dark * (1 - points_[i].light * Smooth((seconds_ - points_[i].lit_at) / kPointFadeSeconds)));
    mesh_->OnChanged();
}
