#include "engine/draw/sprites.h"
#include <SDL_image.h>
#include <png.h>
#include <map>
#include <set>
#include "engine/base/log.h"
#include "engine/draw/drawing.h"
#include "engine/draw/shelves.h"

namespace {
struct Placed;
struct Book {
    std::filesystem::path folder;
    PictureBook read;
    std::vector<std::weak_ptr<Placed>> placed;  // by sheet
};
std::set<const Placed*> on_pages;

Shelves& Room() {
    static auto& room = *new Shelves(Device::kPage);  // what the last sprites give back still needs it
    return room;
}

// A sheet on a page, for as long as a sprite of it lives.
struct Placed {
    std::shared_ptr<const Book> book;
    PictureBook::Sheet sheet;
    Shelves::Spot spot;

    Placed(std::shared_ptr<const Book> from, const PictureBook::Sheet& what, const Shelves::Spot& where)
        : book(std::move(from)), sheet(what), spot(where) {
        on_pages.insert(this);
    }
    Placed(const Placed&) = delete;
    ~Placed() {
        on_pages.erase(this);
        Room().Free(spot);
    }
    bool Send() const {
        if (!Drawing::device) return true;
        const auto texels = PictureBook::ReadSheet(book->folder, sheet);
        if (!texels) {
            LogBook::Error(texels.error());
            return false;
        }
        Drawing::device->Put(spot.page, spot.x, spot.y, spot.width, spot.height, texels->data());
        return true;
    }
};

struct Known {
    std::shared_ptr<Book> book;  // none: it was added as it is, or can't be read
    const PictureBook::Picture* picture = nullptr;
    std::shared_ptr<const Sprite> sprite;  // once asked for
};
std::map<std::string, Known, std::less<>> all;
std::set<std::string, std::less<>> missed;

std::optional<Shelves::Spot> FindRoom(int width, int height) {
    if (const auto spot = Room().Place(width, height)) return spot;
    for (auto& [name, known] : all)
        if (known.book && known.sprite.use_count() == 1) known.sprite = nullptr;
    if (const auto spot = Room().Place(width, height)) return spot;
    if (const auto page = Drawing::NewPage()) Room().AddPage(*page);
    return Room().Place(width, height);
}

std::shared_ptr<Placed> Place(const std::shared_ptr<Book>& book, std::size_t number) {
    auto& known = book->placed[number];
    if (auto placed = known.lock()) return placed;
    const PictureBook::Sheet& sheet = book->read.sheets[number];
    const auto spot = FindRoom(sheet.width, sheet.height);
    if (!spot) {
        LogBook::Error("there is no room for another picture");
        return nullptr;
    }
    auto placed = std::make_shared<Placed>(book, sheet, *spot);
    if (!placed->Send()) return nullptr;
    known = placed;
    return placed;
}

std::shared_ptr<const Sprite> Make(const Known& known) {
    const PictureBook::Picture& p = *known.picture;
    const auto placed = Place(known.book, static_cast<std::size_t>(p.sheet));
    if (!placed) return nullptr;
    const auto at = [](int texel) { return static_cast<float>(texel) / Device::kPage; };
    const int x = placed->spot.x + p.x, y = placed->spot.y + p.y;
    auto sprite = std::make_shared<Sprite>();
    sprite->name = p.name;
    sprite->page = static_cast<std::uint8_t>(placed->spot.page);
    sprite->uv = {at(x), at(y + p.height), at(x + p.width), at(y)};
    sprite->box = p.box;
    sprite->border = p.border;
    sprite->place = placed;
    return sprite;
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
    auto read = PictureBook::Read(folder);
    if (!read) return LogBook::Error(read.error());
    const auto book = std::make_shared<Book>(Book{folder, std::move(*read), {}});
    book->placed.resize(book->read.sheets.size());
    for (const auto& picture : book->read.pictures) all[picture.name] = {book, &picture, nullptr};
}

std::shared_ptr<const Sprite> Sprites::Get(std::string_view name) {
    const auto i = all.find(name);
    if (i == all.end()) {
        if (!all.empty() && !name.empty() && missed.emplace(name).second)
            LogBook::Warning("no picture named " + std::string(name));
        return nullptr;
    }
    Known& known = i->second;
    if (!known.sprite && known.book && !(known.sprite = Make(known))) known.book = nullptr;
    return known.sprite;
}
bool Sprites::Has(std::string_view name) { return all.contains(name); }
void Sprites::Add(std::shared_ptr<const Sprite> sprite) {
    const std::string& name = sprite->name;
    all[name] = {nullptr, nullptr, std::move(sprite)};
}
void Sprites::Clear() {
    all.clear();
    missed.clear();
}
std::shared_ptr<const Sprite> Sprites::NewPicture(int width, int height, const std::uint8_t* rgba) {
    auto sprite = std::make_shared<Sprite>();
    const Vec2 half{static_cast<float>(width) / 2, static_cast<float>(height) / 2};
    sprite->uv = {0, 1, 1, 0};
    sprite->box = {-half.x, -half.y, half.x, half.y};
    sprite->picture = Drawing::device->NewPicture(width, height, rgba);
    return sprite;
}
void Sprites::SendAgain() {
    for (const Placed* placed : on_pages) placed->Send();
}

namespace {
constexpr int kLargest = 4096;  // a small file may claim to fill all memory

struct Texels {
    int width = 0, height = 0;
    std::vector<std::uint8_t> rgba;
};
using ReadTexels = tl::expected<Texels, std::string>;
ReadTexels Refused(const std::string& why) { return tl::unexpected("no picture: " + why); }

ReadTexels ReadPng(std::string_view bytes) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return Refused(image.message);
    if (std::max(image.width, image.height) > kLargest) {
        png_image_free(&image);
        return Refused("it is too large");
    }
    image.format = PNG_FORMAT_RGBA;
    Texels read{static_cast<int>(image.width), static_cast<int>(image.height), {}};
    read.rgba.resize(PNG_IMAGE_SIZE(image));
    if (!png_image_finish_read(&image, nullptr, read.rgba.data(), 0, nullptr)) return Refused(image.message);
    return read;
}

// The larger side, as the file says before anything is unpacked; 0 for what is no JPEG.
int SideOfJpeg(std::string_view bytes) {
    const auto two = [&](std::size_t at) {
        return static_cast<std::uint8_t>(bytes[at]) << 8 | static_cast<std::uint8_t>(bytes[at + 1]);
    };
    if (!bytes.starts_with("\xFF\xD8")) return 0;
    for (std::size_t at = 2; at + 9 <= bytes.size(); at += 2 + static_cast<std::size_t>(two(at + 2))) {
        const int kind = two(at) - 0xFF00;
        if (kind < 0) break;
        if (kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC)
            return std::max(two(at + 7), two(at + 5));
    }
    return 0;
}

ReadTexels ReadJpeg(std::string_view bytes) {
    const int side = SideOfJpeg(bytes);
    if (side == 0) return Refused("neither a PNG nor a JPEG");
    if (side > kLargest) return Refused("it is too large");
    using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
    const Surface image(IMG_LoadTyped_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1, "JPG"),
                        &SDL_FreeSurface);
    if (!image) return Refused(IMG_GetError());
    const Surface rgba(SDL_ConvertSurfaceFormat(image.get(), SDL_PIXELFORMAT_RGBA32, 0), &SDL_FreeSurface);
    if (!rgba) return Refused(SDL_GetError());
    Texels read{rgba->w, rgba->h, {}};
    for (int y = 0; y < rgba->h; ++y) {
        const auto* row = static_cast<const std::uint8_t*>(rgba->pixels) + y * rgba->pitch;
        read.rgba.insert(read.rgba.end(), row, row + rgba->w * 4);
    }
    return read;
}
}  // namespace

tl::expected<std::shared_ptr<const Sprite>, std::string> Sprites::FromBytes(std::string_view bytes) {
    // By libpng itself: SDL's reader goes round and round in a file that was cut off.
    auto read = bytes.starts_with("\x89PNG") ? ReadPng(bytes) : ReadJpeg(bytes);
    if (!read) return tl::unexpected(read.error());
    auto& texels = read->rgba;
    for (std::size_t i = 0; i < texels.size(); ++i)
        if (i % 4 != 3) texels[i] = static_cast<std::uint8_t>((texels[i] * texels[i | 3] + 127) / 255);
    return NewPicture(read->width, read->height, texels.data());
}
