#include "picture.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <stdexcept>

namespace {

constexpr Hue kLight = {1.0, 0xF3 / 255.0, 0xC8 / 255.0};
constexpr Hue kShade = {0x3A / 255.0, 0x1B / 255.0, 0x3A / 255.0};

uint32_t Pack(double a, double r, double g, double b) {
    auto byte = [](double value) { return uint32_t(std::lround(std::clamp(value, 0.0, 1.0) * 255)); };
    const uint32_t top = byte(a);
    return top << 24 | std::min(byte(r), top) << 16 | std::min(byte(g), top) << 8 | std::min(byte(b), top);
}

double Channel(uint32_t pixel, int shift) { return (pixel >> shift & 255) / 255.0; }

}  // namespace

Hue Hue::Parse(const std::string& hex) {
    if (hex.size() != 7 || hex[0] != '#') throw std::runtime_error("not a colour such as #FFC73C: " + hex);
    const auto value = std::stoul(hex.substr(1), nullptr, 16);
    return {double(value >> 16 & 255) / 255, double(value >> 8 & 255) / 255, double(value & 255) / 255};
}

std::string Hue::Hex() const {
    char text[8];
    std::snprintf(text, sizeof text, "#%02X%02X%02X", int(std::lround(r * 255)), int(std::lround(g * 255)),
                  int(std::lround(b * 255)));
    return text;
}

Hue Hue::Mix(const Hue& o, double share) const {
    return {r + (o.r - r) * share, g + (o.g - g) * share, b + (o.b - b) * share};
}
Hue Hue::Light(double share) const { return Mix(kLight, share); }
Hue Hue::Dark(double share) const { return Mix(kShade, share); }

Picture Picture::Trimmed(int& left, int& top) const {
    int x0 = width, y0 = height, x1 = -1, y1 = -1;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (At(x, y) >> 24 < 3) continue;
            x0 = std::min(x0, x), x1 = std::max(x1, x), y0 = std::min(y0, y), y1 = std::max(y1, y);
        }
    }
    left = x0, top = y0;
    if (x1 < 0) return {};
    Picture cut(x1 - x0 + 1, y1 - y0 + 1);
    for (int y = 0; y < cut.height; ++y) std::copy_n(&pixels[size_t(y + y0) * width + x0], cut.width, &cut.At(0, y));
    return cut;
}

Picture Picture::Trimmed() const {
    int left, top;
    return Trimmed(left, top);
}

Picture Picture::Half() const {
    Picture half(std::max(1, width / 2), std::max(1, height / 2));
    for (int y = 0; y < half.height; ++y) {
        for (int x = 0; x < half.width; ++x) {
            const int right = std::min(2 * x + 1, width - 1), below = std::min(2 * y + 1, height - 1);
            const uint32_t four[] = {At(2 * x, 2 * y), At(right, 2 * y), At(2 * x, below), At(right, below)};
            uint32_t sum = 0;
            for (int shift = 0; shift < 32; shift += 8) {
                uint32_t channel = 2;
                for (const uint32_t pixel : four) channel += pixel >> shift & 255;
                sum |= channel / 4 << shift;
            }
            half.At(x, y) = sum;
        }
    }
    return half;
}

void Picture::SavePng(const std::string& path) const {
    Picture copy = *this;
    const auto surface = SurfaceOf(copy);
    if (cairo_surface_write_to_png(surface.get(), path.c_str()) != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error("cannot write " + path);
}

Surface SurfaceOf(Picture& picture) {
    return {cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(picture.pixels.data()),
                                                CAIRO_FORMAT_ARGB32, picture.width, picture.height, picture.width * 4),
            &cairo_surface_destroy};
}

Cairo PaintOn(const Surface& surface) { return {cairo_create(surface.get()), &cairo_destroy}; }

Sheet AlphaOf(const Picture& picture) {
    Sheet sheet{picture.width, picture.height, std::vector<float>(picture.pixels.size())};
    std::transform(picture.pixels.begin(), picture.pixels.end(), sheet.values.begin(),
                   [](uint32_t pixel) { return float(pixel >> 24) / 255.0F; });
    return sheet;
}

Sheet Blurred(const Sheet& sheet, double sigma) {
    const int reach = std::max(1, int(std::ceil(sigma * 2.5)));
    std::vector<float> weights(2 * reach + 1);
    float sum = 0;
    for (int i = -reach; i <= reach; ++i) sum += weights[i + reach] = float(std::exp(-i * i / (2 * sigma * sigma)));
    for (float& weight : weights) weight /= sum;

    const int width = sheet.width, height = sheet.height;
    Sheet across{width, height, std::vector<float>(sheet.values.size())}, down = across;
    std::vector<float> row(size_t(width + 2 * reach));  // Padded with zeros on both sides.
    for (int y = 0; y < height; ++y) {
        std::copy_n(&sheet.values[size_t(y) * width], width, &row[reach]);
        float* out = &across.values[size_t(y) * width];
        for (int i = 0; i <= 2 * reach; ++i)
            for (int x = 0; x < width; ++x) out[x] += weights[i] * row[x + i];
    }
    for (int y = 0; y < height; ++y) {
        float* out = &down.values[size_t(y) * width];
        for (int i = std::max(-reach, -y); i <= std::min(reach, height - 1 - y); ++i) {
            const float *in = &across.values[size_t(y + i) * width], weight = weights[i + reach];
            for (int x = 0; x < width; ++x) out[x] += weight * in[x];
        }
    }
    return down;
}

namespace {

// Weights of the four pixels around a point. A cubic B-spline gives soft edges without halos.
std::array<float, 4> Spline(float t) {
    const float s = 1 - t;
    return {s * s * s / 6, (3 * t * t * t - 6 * t * t + 4) / 6, (3 * s * s * s - 6 * s * s + 4) / 6, t * t * t / 6};
}

float MinMod(float a, float b) { return a * b <= 0 ? 0 : std::abs(a) < std::abs(b) ? a : b; }

void Sharpen(Sheet& u, double factor) {
    const int rounds = 2 + int(std::lround(8 * factor));
    for (int round = 0; round < rounds; ++round) {
        const Sheet soft = Blurred(u, 0.68 * factor);
        Sheet next = u;
        for (int y = 1; y + 1 < u.height; ++y) {
            for (int x = 1; x + 1 < u.width; ++x) {
                const float c = soft.At(x, y), l = soft.At(x - 1, y), r = soft.At(x + 1, y), t = soft.At(x, y - 1),
                            b = soft.At(x, y + 1);
                const float dx = (r - l) / 2, dy = (b - t) / 2;
                const float along = dx * dx * (l - 2 * c + r) + dy * dy * (t - 2 * c + b) +
                                    dx * dy *
                                        (soft.At(x + 1, y + 1) - soft.At(x - 1, y + 1) - soft.At(x + 1, y - 1) +
                                         soft.At(x - 1, y - 1)) /
                                        2;
                const float own = u.At(x, y);
                const float gx = MinMod(u.At(x + 1, y) - own, own - u.At(x - 1, y));
                const float gy = MinMod(u.At(x, y + 1) - own, own - u.At(x, y - 1));
                const float slope = std::sqrt(gx * gx + gy * gy);
                next.values[size_t(y) * u.width + x] = own - 0.4F * float((along > 0) - (along < 0)) * slope;
            }
        }
        u = std::move(next);
    }
}

}  // namespace

// Stretches the rows and swaps x and y, so that a second call stretches the other way.
static Sheet Stretched(const Sheet& sheet, int length, double scale, int border) {
    Sheet wide{sheet.height, length, std::vector<float>(size_t(sheet.height) * length)};
    for (int x = 0; x < length; ++x) {
        const double from = (x + 0.5) / scale - 0.5 - border;
        const int first = int(std::floor(from)) - 1;
        const auto weights = Spline(float(from - first - 1));
        for (int y = 0; y < sheet.height; ++y) {
            float value = 0;
            for (int i = 0; i < 4; ++i) value += weights[i] * sheet.At(first + i, y);
            wide.values[size_t(x) * sheet.height + y] = value;
        }
    }
    return wide;
}

Picture Enlarged(const Picture& small, double factor) {
    const double scale = 2 * factor;
    const int border = 2;  // Empty pixels around the picture, for smooth outer edges.
    const int width = int(std::ceil((small.width + 2 * border) * scale / 2)) * 2;
    const int height = int(std::ceil((small.height + 2 * border) * scale / 2)) * 2;
    Picture big(width, height);
    for (int shift = 0; shift < 32; shift += 8) {
        Sheet channel{small.width, small.height, {}};
        for (const uint32_t pixel : small.pixels) channel.values.push_back(float(Channel(pixel, shift)));
        channel = Stretched(Stretched(channel, width, scale, border), height, scale, border);
        Sharpen(channel, factor);
        for (size_t i = 0; i < big.pixels.size(); ++i)
            big.pixels[i] |= uint32_t(std::lround(std::clamp(channel.values[i], 0.0F, 1.0F) * 255)) << shift;
    }
    for (uint32_t& pixel : big.pixels)
        pixel = Pack(Channel(pixel, 24), Channel(pixel, 16), Channel(pixel, 8), Channel(pixel, 0));
    return big.Half().Trimmed();
}

void FillHoles(Picture& picture, int limit) {
    std::vector<char> seen(picture.pixels.size());
    std::vector<int> area;
    for (int start = 0; start < int(seen.size()); ++start) {
        if (seen[start] || picture.pixels[start] >> 24 >= 128) continue;
        area.assign(1, start);
        seen[start] = 1;
        bool open = false;
        uint64_t sum[4] = {}, around = 0;
        for (size_t i = 0; i < area.size(); ++i) {
            const int x = area[i] % picture.width, y = area[i] / picture.width;
            for (const auto& [nx, ny] : {std::pair{x - 1, y}, {x + 1, y}, {x, y - 1}, {x, y + 1}}) {
                if (nx < 0 || ny < 0 || nx >= picture.width || ny >= picture.height) {
                    open = true;
                    continue;
                }
                const int next = ny * picture.width + nx;
                const uint32_t pixel = picture.pixels[next];
                if (pixel >> 24 >= 128) {
                    for (int c = 0; c < 4; ++c) sum[c] += pixel >> (8 * c) & 255;
                    ++around;
                } else if (!seen[next]) {
                    seen[next] = 1;
                    area.push_back(next);
                }
            }
        }
        if (open || int(area.size()) >= limit || !around) continue;
        uint32_t fill = 0;
        for (int c = 0; c < 4; ++c) fill |= uint32_t(sum[c] / around) << (8 * c);
        for (const int index : area) picture.pixels[index] = fill;
    }
}

void Bevel(Picture& picture, double blur, double shift) {
    const Sheet alpha = AlphaOf(picture), soft = Blurred(alpha, blur);
    const int step = std::max(1, int(std::lround(shift * 0.7)));
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            uint32_t& pixel = picture.At(x, y);
            const double a = Channel(pixel, 24);
            if (a == 0) continue;
            const double light = std::max(0.0, a - soft.At(x - step, y - step)) * 0.46;
            const double shade = std::max(0.0, a - soft.At(x + step, y + step)) * 0.35;
            Hue color = {Channel(pixel, 16) / a, Channel(pixel, 8) / a, Channel(pixel, 0) / a};
            color = color.Light(light).Dark(shade);
            pixel = Pack(a, color.r * a, color.g * a, color.b * a);
        }
    }
}

Picture Outlined(const Picture& picture, double line, const Hue& ink) {
    const int room = int(std::ceil(line)) + 1;
    Picture wide(picture.width + 2 * room, picture.height + 2 * room);
    struct Tap {
        int x, y;
        float weight;
    };
    std::vector<Tap> taps;
    for (int y = -room; y <= room; ++y) {
        for (int x = -room; x <= room; ++x) {
            const double weight = std::clamp(line + 0.5 - std::hypot(x, y), 0.0, 1.0);
            if (weight > 0) taps.push_back({x, y, float(weight)});
        }
    }
    const Sheet alpha = AlphaOf(picture);
    for (int y = 0; y < wide.height; ++y) {
        for (int x = 0; x < wide.width; ++x) {
            const int sx = x - room, sy = y - room;
            const uint32_t own = picture.Alpha(sx, sy) ? picture.At(sx, sy) : 0;
            const double a = Channel(own, 24);
            if (a >= 1) {
                wide.At(x, y) = own;
                continue;
            }
            float reach = 0;
            for (const Tap& tap : taps) reach = std::max(reach, tap.weight * alpha.At(sx + tap.x, sy + tap.y));
            const double rest = (1 - a) * reach;
            wide.At(x, y) = Pack(a + rest, Channel(own, 16) + ink.r * rest, Channel(own, 8) + ink.g * rest,
                                 Channel(own, 0) + ink.b * rest);
        }
    }
    return wide;
}

void Recolour(Picture& picture, const std::string& look) {
    struct Look {
        Hue dark, middle, bright;
        double share;
    };
    auto from = [](const char* dark, const char* middle, const char* bright, double share) {
        return Look{Hue::Parse(dark), Hue::Parse(middle), Hue::Parse(bright), share};
    };
    static const std::map<std::string, Look> kLooks = {
        {"gold", from("#9A5210", "#F7A91E", "#FFE46A", 0.88)},  {"grey", from("#6B6460", "#ABA39B", "#E9E4DC", 0.9)},
        {"clay", from("#8A4326", "#D0794E", "#F6BE97", 0.92)},  {"wood", from("#6E4020", "#C08648", "#F0CB92", 0.92)},
        {"stone", from("#6A6872", "#A9A7AE", "#E8E6E6", 0.92)}, {"silver", from("#6E8196", "#BCCBD8", "#FFFFFF", 0.88)},
        {"faded", from("#A79C94", "#CFC6BC", "#F3EEE6", 0.72)}, {"fire", from("#B3200F", "#FF7A1E", "#FFE65E", 0.94)}};
    Look use;
    if (look[0] == '#') {
        const Hue color = Hue::Parse(look);
        use = {color.Dark(0.55), color, color.Light(0.75), 0.85};
    } else {
        const auto found = kLooks.find(look);
        if (found == kLooks.end()) throw std::runtime_error("unknown look: " + look);
        use = found->second;
    }
    // Stretches the range of brightness, so that bright and dark pictures both reach from dark to bright.
    const auto brightness = [](uint32_t pixel) {
        return (0.35 * Channel(pixel, 16) + 0.5 * Channel(pixel, 8) + 0.15 * Channel(pixel, 0)) / Channel(pixel, 24);
    };
    std::vector<double> all;
    for (const uint32_t pixel : picture.pixels)
        if (pixel >> 24 > 200) all.push_back(brightness(pixel));
    if (all.empty()) return;
    std::sort(all.begin(), all.end());
    const double low = all[all.size() / 50] * 0.8, high = std::max(all[all.size() * 49 / 50], low + 0.2);
    for (uint32_t& pixel : picture.pixels) {
        const double a = Channel(pixel, 24);
        if (a == 0) continue;
        const Hue color = {Channel(pixel, 16) / a, Channel(pixel, 8) / a, Channel(pixel, 0) / a};
        const double bright = std::clamp(0.08 + 0.86 * (brightness(pixel) - low) / (high - low), 0.0, 1.0);
        const Hue painted =
            bright < 0.5 ? use.dark.Mix(use.middle, bright * 2) : use.middle.Mix(use.bright, bright * 2 - 1);
        const Hue mixed = color.Mix(painted, use.share);
        pixel = Pack(a, mixed.r * a, mixed.g * a, mixed.b * a);
    }
}
