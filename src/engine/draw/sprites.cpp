#include "engine/draw/sprites.h"
#include <SDL_image.h>
#include <future>
#include <map>
#include <set>
#include "engine/base/log.h"
#include "engine/draw/drawing.h"

namespace {
// A page that is being read. Only a few are at a time: together they would take more memory than all else.
struct Loading {
    std::filesystem::path folder;
    int page;
    std::future<tl::expected<AtlasFile::Page, std::string>> levels;
};
constexpr std::size_t kAtOnce = 4;
std::map<std::string, std::shared_ptr<const Sprite>, std::less<>> all;
std::set<std::string, std::less<>> missed;
std::vector<Loading> loading;
int pages = 0;

void Start(std::size_t i) {
    if (i < loading.size())
        loading[i].levels = std::async(std::launch::async, AtlasFile::ReadPage, loading[i].folder, loading[i].page);
}
}  // namespace

Sprite::~Sprite() {
    if (picture && Drawing::device) Drawing::device->FreePicture(picture);
}

Rect PartOf(const Rect& box, Fill from, float amount) {
    Rect part = box;
    const Vec2 size = box.Size() * amount;
    if (from == Fill::FromLeft) part.right = part.left + size.x;
    if (from == Fill::FromRight) part.left = part.right - size.x;
    if (from == Fill::FromBottom) part.top = part.bottom + size.y;
    if (from == Fill::FromTop) part.bottom = part.top - size.y;
    return part;
}

int Stretch(const Sprite& s, const Rect& box, float unit, const Rect& seen, SpritePiece (&pieces)[9]) {
    const Vec2 size = box.Size(), own = s.box.Size();
    const Rect b = unit > 0 ? s.border : Rect{};
    const float fx = std::min(unit, size.x / std::max(b.left + b.right, 1e-6F));
    const float fy = std::min(unit, size.y / std::max(b.bottom + b.top, 1e-6F));
    const float u = (s.uv.right - s.uv.left) / own.x, v = (s.uv.top - s.uv.bottom) / own.y;
    const float x[] = {box.left, box.left + b.left * fx, box.right - b.right * fx, box.right};
    const float y[] = {box.bottom, box.bottom + b.bottom * fy, box.top - b.top * fy, box.top};
    const float us[] = {s.uv.left, s.uv.left + b.left * u, s.uv.right - b.right * u, s.uv.right};
    const float vs[] = {s.uv.bottom, s.uv.bottom + b.bottom * v, s.uv.top - b.top * v, s.uv.top};
    int n = 0;
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) {
            const Rect whole{x[i], y[j], x[i + 1], y[j + 1]}, left = whole.Common(seen);
            if (left.left >= left.right || left.bottom >= left.top) continue;
            const float du = (us[i + 1] - us[i]) / (whole.right - whole.left),
                        dv = (vs[j + 1] - vs[j]) / (whole.top - whole.bottom);
            pieces[n++] = {left,
                           {us[i] + (left.left - whole.left) * du, vs[j] + (left.bottom - whole.bottom) * dv,
                            us[i] + (left.right - whole.left) * du, vs[j] + (left.top - whole.bottom) * dv}};
        }
    return n;
}

void Sprites::Load(const std::filesystem::path& folder) {
    const auto atlas = AtlasFile::Read(folder);
    if (!atlas) return LogBook::Error(atlas.error());
    for (int i = 0; i < atlas->pages; ++i) {
        loading.push_back({folder, i, {}});
        if (loading.size() <= kAtOnce) Start(loading.size() - 1);
    }
    for (const auto& p : atlas->pictures) {
        const auto at = [](int texel) { return static_cast<float>(texel) / AtlasFile::kSize; };
        auto sprite = std::make_shared<Sprite>();
        sprite->name = p.name;
        sprite->page = static_cast<std::uint8_t>(pages + p.page);
        sprite->uv = {at(p.x), at(p.y + p.height), at(p.x + p.width), at(p.y)};
        sprite->box = p.box;
        sprite->border = p.border;
        Add(std::move(sprite));
    }
    pages += atlas->pages;
}
int Sprites::Pages() { return pages; }

void Sprites::Finish() {
    const int first = pages - static_cast<int>(loading.size());
    for (std::size_t i = 0; i < loading.size(); ++i) {
        const auto levels = loading[i].levels.get();
        Start(i + kAtOnce);
        if (levels) Drawing::device->Page(first + static_cast<int>(i), *levels);
        else LogBook::Error(levels.error());
    }
    loading.clear();
}

std::shared_ptr<const Sprite> Sprites::Get(std::string_view name) {
    if (const auto i = all.find(name); i != all.end()) return i->second;
    if (!all.empty() && !name.empty() && missed.emplace(name).second)
        LogBook::Warning("no picture named " + std::string(name));
    return nullptr;
}
bool Sprites::Has(std::string_view name) { return all.contains(name); }
void Sprites::Add(std::shared_ptr<const Sprite> sprite) {
    const std::string& name = sprite->name;
    all[name] = std::move(sprite);
}
void Sprites::Clear() {
    loading.clear();
    all.clear();
    missed.clear();
    pages = 0;
}

namespace {
struct Claim {
    const char* format;
    int width = 0, height = 0;
};

// What a picture says of itself before anything of it is unpacked: a small file may claim to fill all memory.
Claim ClaimOf(std::string_view bytes) {
    const auto two = [&](std::size_t at) {
        return static_cast<std::uint8_t>(bytes[at]) << 8 | static_cast<std::uint8_t>(bytes[at + 1]);
    };
    if (bytes.starts_with("\x89PNG\r\n\x1A\n") && bytes.size() >= 24) {
        const bool huge = two(16) || two(20);  // the upper halves
        return {"PNG", huge ? 1 << 16 : two(18), huge ? 1 << 16 : two(22)};
    }
    if (!bytes.starts_with("\xFF\xD8")) return {nullptr};
    for (std::size_t at = 2; at + 9 <= bytes.size(); at += 2 + static_cast<std::size_t>(two(at + 2))) {
        const int kind = two(at) - 0xFF00;
        if (kind < 0) break;
        if (kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC)
            return {"JPG", two(at + 7), two(at + 5)};
    }
    return {nullptr};
}
}  // namespace

tl::expected<std::shared_ptr<const Sprite>, std::string> Sprites::FromBytes(std::string_view bytes) {
    constexpr int kMost = 4096;
    const Claim claim = ClaimOf(bytes);
    if (!claim.format) return tl::unexpected(std::string("neither a PNG nor a JPEG"));
    if (claim.width > kMost || claim.height > kMost) return tl::unexpected(std::string("the picture is too large"));
    const auto free = [](SDL_Surface* s) { SDL_FreeSurface(s); };
    using Surface = std::unique_ptr<SDL_Surface, decltype(free)>;
    const Surface read(
        IMG_LoadTyped_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1, claim.format));
    if (!read) return tl::unexpected(std::string("no picture: ") + IMG_GetError());
    const Surface rgba(SDL_ConvertSurfaceFormat(read.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!rgba) return tl::unexpected(std::string("no picture: ") + SDL_GetError());
    const int w = rgba->w, h = rgba->h;
    std::vector<std::uint8_t> texels;
    for (int y = 0; y < h; ++y) {
        const auto* row = static_cast<const std::uint8_t*>(rgba->pixels) + y * rgba->pitch;
        texels.insert(texels.end(), row, row + w * 4);
    }
    for (std::size_t i = 0; i < texels.size(); ++i)
        if (i % 4 != 3) texels[i] = static_cast<std::uint8_t>((texels[i] * texels[i | 3] + 127) / 255);
    auto sprite = std::make_shared<Sprite>();
    const Vec2 half{static_cast<float>(w) / 2, static_cast<float>(h) / 2};
    sprite->uv = {0, 1, 1, 0};
    sprite->box = {-half.x, -half.y, half.x, half.y};
    sprite->picture = Drawing::device->NewPicture(w, h, texels.data());
    return sprite;
}
