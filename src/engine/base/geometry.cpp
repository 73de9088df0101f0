#include "engine/base/geometry.h"
#include <charconv>

namespace {
Vec3 Cross(const Vec3& a, const Vec3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
float Dot(const Vec3& a, const Vec3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
}  // namespace

Vec3 Affine::Back(const Vec3& p) const {
    const Vec3 yz = Cross(y, z), zx = Cross(z, x), xy = Cross(x, y), d = p - at;
    const float volume = Dot(x, yz);
    if (volume == 0) return {};
    return {Dot(d, yz) / volume, Dot(d, zx) / volume, Dot(d, xy) / volume};
}

std::optional<Vec2> Affine::LocalPoint(Vec2 p) const {
    const float area = x.x * y.y - x.y * y.x;
    if (area == 0) return {};
    const Vec2 d = p - at.Flat();
    return Vec2{(d.x * y.y - d.y * y.x) / area, (x.x * d.y - x.y * d.x) / area};
}

Affine Affine::Back(const Affine& o) const {
    if (Dot(x, Cross(y, z)) == 0) return o;
    return {Back(o.x + at), Back(o.y + at), Back(o.z + at), Back(o.at)};
}

Affine Affine::Of(const Vec3& at, const Vec3& degrees, const Vec3& scale) {
    if (degrees == Vec3{}) return {{scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}, at};
    const Vec3 turn = degrees * (3.14159265358979 / 180);
    const float sx = std::sin(turn.x), cx = std::cos(turn.x), sy = std::sin(turn.y), cy = std::cos(turn.y);
    const float sz = std::sin(turn.z), cz = std::cos(turn.z);
    return {Vec3{cy * cz + sy * sx * sz, cx * sz, -sy * cz + cy * sx * sz} * scale.x,
            Vec3{-cy * sz + sy * sx * cz, cx * cz, sy * sz + cy * sx * cz} * scale.y,
            Vec3{sy * cx, -sx, cy * cx} * scale.z, at};
}

Vec3 Affine::Scale() const {
    const auto length = [](const Vec3& v) { return std::hypot(v.x, v.y, v.z); };
    return {std::copysign(length(x), Dot(x, Cross(y, z))), length(y), length(z)};
}
Vec3 Affine::Turn() const {
    const Vec3 size = Scale();
    if (size.x == 0 || size.y == 0 || size.z == 0) return {};
    const Vec3 a = x * (1 / size.x), b = y * (1 / size.y), c = z * (1 / size.z);
    // False if the rotation about x is 90 or -90 degrees. Then rotations about y and z have the same effect, so z is
    // set to 0.
    const bool upright = std::abs(c.y) < 0.99999F;
    const Vec3 turn = upright ? Vec3{std::asin(-c.y), std::atan2(c.x, c.z), std::atan2(a.y, b.y)}
                              : Vec3{std::copysign(std::asin(1.0F), -c.y), std::atan2(-a.z, a.x), 0};
    return turn * (180 / 3.14159265358979);
}

std::optional<Color> Color::From(std::string_view text) {
    static constexpr struct {
        std::string_view name;
        Color color;
    } kNames[] = {{"black", {0, 0, 0}},           {"white", {1, 1, 1}},     {"red", {1, 0, 0}},
                  {"green", {0, 1, 0}},           {"blue", {0, 0, 1}},      {"grey", {0.5F, 0.5F, 0.5F}},
                  {"yellow", {1, 0.92F, 0.016F}}, {"orange", {1, 0.5F, 0}}, {"purple", {0.63F, 0.13F, 0.94F}}};
    for (const auto& known : kNames)
        if (known.name == text) return known.color;
    std::uint32_t bits = 0;
    const char* const end = text.data() + text.size();
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return {};
    if (std::from_chars(text.data() + 1, end, bits, 16).ptr != end) return {};
    if (text.size() == 7) bits = bits << 8 | 0xFF;
    const auto part = [&](int shift) { return static_cast<float>(bits >> shift & 0xFF) / 255; };
    return Color{part(24), part(16), part(8), part(0)};
}
