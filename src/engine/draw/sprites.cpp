#include "engine/draw/sprites.h"
#include <functional>
#include <map>
#include <set>
#include "engine/base/log.h"
#include "engine/draw/drawing.h"
#include "engine/draw/picture_file.h"
#include "engine/draw/shelves.h"

namespace {
using Texels = tl::expected<PictureBook::Texels, std::string>;
struct Placed;
std::set<const Placed*> on_pages;

Shelves& Room() {
    static auto& room = *new Shelves(Device::kPage);  // what the last sprites give back still needs it
    return room;
}

// A sheet on a page, for as long as a sprite of it lives.
struct Placed {
    const std::function<Texels()> read;  // again, when the device has lost it
    const Shelves::Spot spot;

    Placed(std::function<Texels()> from, const Shelves::Spot& where) : read(std::move(from)), spot(where) {
        on_pages.insert(this);
    }
    Placed(const Placed&) = delete;
    ~Placed() {
        on_pages.erase(this);
        Room().Free(spot);
    }
    bool Send(const Texels& texels) const {
        if (texels) Drawing::device->Put(spot.page, spot.x, spot.y, spot.width, spot.height, texels->data());
        else LogBook::Error(texels.error());
        return texels.has_value();
    }
};

struct Book {
    std::filesystem::path folder;
    PictureBook read;
    std::vector<std::weak_ptr<Placed>> placed;  // by sheet
};
struct Known {
    std::shared_ptr<Book> book;  // none: it was added as it is, or can't be read
    const PictureBook::Picture* picture = nullptr;
    std::shared_ptr<const Sprite> sprite;  // once asked for
};
std::map<std::string, Known, std::less<>> all;
std::set<std::string, std::less<>> missed;

std::shared_ptr<Placed> Place(const PictureBook::Sheet& sheet, std::function<Texels()> read) {
    auto spot = Room().Place(sheet.width, sheet.height);
    if (!spot) {
        for (auto& [name, known] : all)
            if (known.book && known.sprite.use_count() == 1) known.sprite = nullptr;
        spot = Room().Place(sheet.width, sheet.height);
    }
    if (!spot) {
        if (const auto page = Drawing::NewPage()) Room().AddPage(*page);
        spot = Room().Place(sheet.width, sheet.height);
    }
    if (spot) return std::make_shared<Placed>(std::move(read), *spot);
    LogBook::Error("there is no room for another picture");
    return nullptr;
}

std::shared_ptr<Placed> Place(const std::shared_ptr<Book>& book, int number) {
    auto& known = book->placed[static_cast<std::size_t>(number)];
    if (auto placed = known.lock()) return placed;
    const PictureBook::Sheet& sheet = book->read.sheets[static_cast<std::size_t>(number)];
    auto placed = Place(sheet, [book, &sheet] { return PictureBook::ReadSheet(book->folder, sheet); });
    if (!placed || (Drawing::device && !placed->Send(placed->read()))) return nullptr;
    known = placed;
    return placed;
}

std::shared_ptr<Sprite> Make(const std::shared_ptr<Placed>& placed, const PictureBook::Picture& p) {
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
    if (!known.sprite && known.book) {
        if (const auto placed = Place(known.book, known.picture->sheet)) known.sprite = Make(placed, *known.picture);
        else known.book = nullptr;
    }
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
std::shared_ptr<const Sprite> Sprites::NewPicture(int width, int height) {
    auto sprite = std::make_shared<Sprite>();
    const Vec2 half{static_cast<float>(width) / 2, static_cast<float>(height) / 2};
    sprite->uv = {0, 1, 1, 0};
    sprite->box = {-half.x, -half.y, half.x, half.y};
    sprite->picture = Drawing::device->NewPicture(width, height);
    return sprite;
}
void Sprites::SendAgain() {
    for (const Placed* placed : on_pages) placed->Send(placed->read());
}

// With its margin; one that is larger than a page is made smaller.
static Texels Unpack(std::string_view bytes, PictureBook::Picture& picture, PictureBook::Sheet& sheet) {
    auto read = PictureFile::Read(bytes);
    if (!read) return tl::unexpected(read.error());
    auto& [w, h, rgba] = *read;
    const Vec2 half{static_cast<float>(w) / 2, static_cast<float>(h) / 2};
    picture.box = {-half.x, -half.y, half.x, half.y};
    constexpr int kMargin = PictureBook::kMargin;
    for (; std::max(w, h) + 2 * kMargin > Device::kPage; w = std::max(1, w / 2), h = std::max(1, h / 2))
        rgba = PictureBook::Halved(rgba.data(), w, h);
    picture.x = picture.y = kMargin;
    picture.width = w;
    picture.height = h;
    return PictureBook::WithMargin(rgba, w, h, true, sheet);
}
tl::expected<std::shared_ptr<const Sprite>, std::string> Sprites::FromBytes(std::string_view bytes) {
    PictureBook::Picture picture;
    PictureBook::Sheet sheet;
    const Texels texels = Unpack(bytes, picture, sheet);
    if (!texels) return tl::unexpected(texels.error());
    const auto placed = Place(sheet, [bytes = std::string(bytes)] {
        PictureBook::Picture same;
        PictureBook::Sheet size;
        return Unpack(bytes, same, size);
    });
    if (!placed) return tl::unexpected(std::string("there is no room for it"));
    if (Drawing::device) placed->Send(texels);
    return Make(placed, picture);
}
