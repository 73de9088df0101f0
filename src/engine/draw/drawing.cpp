#include "engine/draw/drawing.h"
#include <bit>
#include <tuple>
#include "engine/draw/sprites.h"
#include "engine/text/glyph_atlas.h"

std::uint32_t Pen::Pack(const Color& c) {
    const auto byte = [](float v) { return static_cast<std::uint32_t>(std::clamp(v, 0.0F, 1.0F) * 255 + 0.5F); };
    return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}
void Pen::Use(int page, Paint paint, float letter) {
    const float size = letter * std::hypot(world_.y.x, world_.y.y);
    const int steps = paint == Paint::Sprite || size <= 0
                          ? 0
                          : std::clamp(static_cast<int>(std::lround(4 * std::log2(size))) + 32, 0, 63);
    page_ = static_cast<std::uint8_t>(page);
    paint_ = static_cast<std::uint8_t>(static_cast<int>(paint) | steps << 2);
}
void Pen::Point(const Vec3& p, float u, float v, std::uint32_t color) {
    const auto part = [](float f) { return static_cast<std::uint16_t>(f * 65535 + 0.5F); };
    const Affine& w = world_;
    points_.push_back({w.x.x * p.x + w.y.x * p.y + w.z.x * p.z + w.at.x,
                       w.x.y * p.x + w.y.y * p.y + w.z.y * p.z + w.at.y, part(u), part(v), color, material_, page_,
                       paint_});
}
void Pen::Quad(Rect b, Rect uv, std::uint32_t color) {
    if (clip) {
        const Rect c = b.Intersection(*clip);
        if (c.left >= c.right || c.bottom >= c.top) return;
        const float u = (uv.right - uv.left) / (b.right - b.left), v = (uv.top - uv.bottom) / (b.top - b.bottom);
        uv = {uv.left + (c.left - b.left) * u, uv.bottom + (c.bottom - b.bottom) * v,
              uv.right + (c.right - b.right) * u, uv.top + (c.top - b.top) * v};
        b = c;
    }
    Quad({{b.left, b.top}, {b.right, b.top}, {b.left, b.bottom}, {b.right, b.bottom}}, uv, color);
}
void Pen::Quad(const Vec3 (&corners)[4], const Rect& uv, std::uint32_t color) {
    Point(corners[0], uv.left, uv.top, color);
    Point(corners[1], uv.right, uv.top, color);
    Point(corners[2], uv.left, uv.bottom, color);
    Point(corners[3], uv.right, uv.bottom, color);
}

Material& Renderer::OwnMaterial() {
    // Also makes a copy if the renderer's own material is in use elsewhere: by a copy of this object, or by code that
    // saved the material to restore it later.
    if (!own_ || material_.use_count() > 1) {
        SetMaterial(New<Material>(material_ ? material_->Get() : Look{}));
        own_ = true;
    }
    return *material_;
}
Renderer::~Renderer() { GiveRoomBack(); }

void Renderer::GiveRoomBack() {
    if (room_) Drawing::free_[std::countr_zero(room_)].push_back(first_);
}
bool Renderer::TakeRoom(std::uint32_t count) {
    if (count <= room_) return false;
    GiveRoomBack();
    room_ = std::max(4U, std::bit_ceil(count));
    auto& free = Drawing::free_[std::countr_zero(room_)];
    if (free.empty()) {
        first_ = static_cast<std::uint32_t>(Drawing::vertices_.size());
        Drawing::vertices_.resize(first_ + room_);
    } else {
        first_ = free.back();
        free.pop_back();
    }
    return true;
}

void Renderer::Refresh() {
    SortingItem::Refresh();
    static Pen pen;
    pen.points_.clear();
    pen.world_ = Owner()->World();
    pen.Use(material_);
    pen.Use(0);
    pen.triangles = nullptr;
    pen.clip.reset();
    pen.alpha.reset();
    Build(pen);
    ++Drawing::counts.built;

    const auto count = static_cast<std::uint32_t>(pen.points_.size());
    const bool plain = !pen.alpha && std::ranges::all_of(pen.points_, [](const Vertex& p) {
        return !p.material && (p.paint & 3) == static_cast<int>(Paint::Sprite);
    });
    bool relist = count > count_ || pen.triangles != triangles_ || listed_layer_ != Owner()->Layer() ||
                  picture_ != listed_picture_ || pen.alpha != alpha_ || plain != plain_;
    relist |= TakeRoom(count);
    // If the number of vertices grows again, as in texts and particles, it will probably go on growing. So list all
    // reserved vertices at once: then the index lists needn't be rebuilt each time. Unused vertices are zero and draw
    // nothing.
    if (count > count_) count_ = count_ && !pen.triangles ? room_ : count;
    triangles_ = pen.triangles;
    alpha_ = pen.alpha;
    plain_ = plain;
    listed_layer_ = Owner()->Layer();
    listed_picture_ = picture_;
    std::copy(pen.points_.begin(), pen.points_.end(), Drawing::vertices_.begin() + first_);
    std::fill_n(Drawing::vertices_.begin() + first_ + count, count_ - count, Vertex{});
    if (count_) Drawing::device->Changed(first_, count_);

    Rect now{1e30F, 1e30F, -1e30F, -1e30F};
    for (const Vertex& p : pen.points_) now = now.With({p.x, p.y});
    if (relist) ++Drawing::order_number_;
    if (!count) return;  // If there is nothing to draw, keep the old bounds, so that the index lists stay valid.
    if (!relist)
        for (Camera* c : Drawing::cameras_)
            if (c->kept_.Overlaps(bounds_) != c->kept_.Overlaps(now)) c->listed_order_ = 0;
    bounds_ = now;
}

bool Drawing::IsListed(const Camera& c, const Rect& seen) {
    const bool far_in = c.kept_.right - c.kept_.left > 4 * (seen.right - seen.left);
    return c.listed_order_ == order_number_ && c.listed_mask_ == c.mask && !far_in && c.kept_.Holds(seen);
}

void Drawing::List(Camera& c, const Rect& seen) {
    ++counts.listed;
    c.kept_ = seen.Grown((seen.right - seen.left) / 4, (seen.top - seen.bottom) / 4);
    c.listed_mask_ = c.mask;
    c.listed_order_ = order_number_;
    c.batches_.clear();
    static std::vector<const Renderer*> listed;
    listed.clear();
    std::size_t total = 0;
    for (const Renderer* r : order_) {
        if (!(c.mask >> r->listed_layer_ & 1) || !r->count_ || !c.kept_.Overlaps(r->bounds_)) continue;
        listed.push_back(r);
        total += r->triangles_ ? r->triangles_->size() : r->count_ / 4 * 6;
    }
    c.indices_.resize(total);
    std::uint32_t* next = c.indices_.data();
    // For each batch: the fraction of the visible area that plain renderers cover (see `Renderer::plain_`).
    // JoinBatches() needs it.
    static std::vector<float> covers;
    covers.clear();
    const float whole = (seen.right - seen.left) * (seen.top - seen.bottom);
    for (const Renderer* r : listed) {
        const Batch* last = c.batches_.empty() ? nullptr : &c.batches_.back();
        if (!last || r->picture_ != last->picture || r->plain_ != last->plain || r->alpha_ != last->alpha) {
            const auto first = static_cast<std::uint32_t>(next - c.indices_.data());
            c.batches_.push_back({first, 0, r->picture_, r->alpha_, {}, r->plain_});
            covers.push_back(0);
        }
        if (r->plain_) {
            const Vec2 size = r->bounds_.Intersection(seen).Size();
            covers.back() += std::max(size.x, 0.0F) * std::max(size.y, 0.0F) / whole;
        }
        const std::uint32_t v = r->first_, *const from = next;
        if (r->triangles_)
            for (const std::uint16_t i : *r->triangles_) *next++ = v + i;
        else
            for (std::uint32_t q = v; q + 3 < v + r->count_; q += 4)
                for (const std::uint32_t corner : {0, 1, 2, 2, 1, 3}) *next++ = q + corner;
        c.batches_.back().count += static_cast<std::uint32_t>(next - from);
    }
    JoinBatches(c, covers);
    device->Indices(c.list_, c.indices_);
}

// Sprites without a material have a faster shader, but a batch for this shader needs a draw call of its own. The call
// is worth its cost only if the batch covers much of the screen. So smaller batches are joined with their neighbours.
void Drawing::JoinBatches(Camera& c, const std::vector<float>& covers) {
    constexpr float kWorthACall = 0.2F;
    std::size_t last = 0;
    for (std::size_t i = 0; i < c.batches_.size(); ++i) {
        Batch& b = c.batches_[i];
        b.plain &= covers[i] >= kWorthACall;
        if (i == 0) continue;
        Batch& before = c.batches_[last];
        if (before.picture == b.picture && before.alpha == b.alpha && before.plain == b.plain) before.count += b.count;
        else if (++last != i) c.batches_[last] = std::move(b);
    }
    c.batches_.resize(std::min(last + 1, c.batches_.size()));
}

// Decides which batches with a shared alpha are drawn apart: first into a temporary texture, so that they fade as a
// whole. All batches use the same texture, so they must not overlap on the screen. If two batches overlap, each sprite
// of the upper batch fades by itself. A single quad is never drawn apart, since it has no covered parts.
bool Drawing::SetApart(Camera& c, const View& v) {
    std::vector<Rect> taken;
    for (Batch& b : c.batches_) {
        b.apart.reset();
        if (!b.alpha || b.count <= 6) continue;
        Rect r{1, 1, -1, -1};
        for (std::size_t i = b.first; i < b.first + b.count; ++i) {
            const Vertex& p = vertices_[c.indices_[i]];
            if (p.color >> 24 == 0) continue;
            r = r.With({v.across[0] * p.x + v.across[1] * p.y + v.across[2], v.up[0] * p.x + v.up[1] * p.y + v.up[2]});
        }
        r = r.Intersection({-1, -1, 1, 1});
        if (std::none_of(taken.begin(), taken.end(), [&](const Rect& t) { return t.Overlaps(r); }))
            taken.push_back(*(b.apart = r));
    }
    return !taken.empty();
}

std::optional<int> Drawing::NewPage() { return pages_ < Device::kPages ? std::optional(pages_++) : std::nullopt; }
std::uint8_t Drawing::LetterPage(int sheet) {
    const auto i = static_cast<std::size_t>(sheet) / 4;
    while (letter_pages_.size() <= i) letter_pages_.push_back(NewPage().value_or(0));
    return static_cast<std::uint8_t>(letter_pages_[i] | (sheet % 4) << 6);
}

// Uploads the rows of the glyph atlas that have changed.
void Drawing::SendLetters() {
    static_assert(GlyphAtlas::kSheet == Device::kPage);
    auto& sheets = Glyphs().sheets;
    for (std::size_t first = 0; first < sheets.size(); first += 4) {
        const std::size_t end = std::min(first + 4, sheets.size());
        int top = GlyphAtlas::kSheet, bottom = 0;
        for (std::size_t i = first; i < end; ++i) {
            if (sheets[i].top >= sheets[i].bottom) continue;
            top = std::min(top, sheets[i].top);
            bottom = std::max(bottom, sheets[i].bottom);
            sheets[i].Uploaded();
        }
        if (top >= bottom) continue;
        top = top / 8 * 8;
        bottom = (bottom + 7) / 8 * 8;
        const std::size_t from = static_cast<std::size_t>(top) * GlyphAtlas::kSheet,
                          count = static_cast<std::size_t>(bottom - top) * GlyphAtlas::kSheet;
        std::vector<std::uint8_t> rows(count * 4);
        for (std::size_t i = first; i < end; ++i)
            for (std::size_t k = 0; k < count; ++k) rows[k * 4 + i - first] = sheets[i].texels[from + k];
        device->Put(LetterPage(static_cast<int>(first)), 0, top, Device::kPage, bottom - top, rows.data());
    }
}

void Drawing::Open(std::unique_ptr<Device> on) {
    device = std::move(on);
    SendAll();
}
void Drawing::Restart() {
    device->Restart();
    SendAll();
}
// Uploads everything to a new or restarted device: glyphs, sprites, materials and vertices.
void Drawing::SendAll() {
    for (auto& sheet : Glyphs().sheets) {
        sheet.top = 0;
        sheet.bottom = GlyphAtlas::kSheet;
    }
    Sprites::SendAgain();
    Material::SendAllAgain();
    ++order_number_;
    if (!vertices_.empty()) device->Changed(0, vertices_.size());
    last_uploads_ = -1;
}

bool Drawing::Pulses() {
    return std::ranges::any_of(cameras_, [](const Camera* c) {
        return std::ranges::any_of(c->indices_,
                                   [](std::uint32_t i) { return Material::Pulses(vertices_[i].material); });
    });
}

void Drawing::PutInOrder() {
    if (!std::exchange(unsorted_, false)) return;
    early_.clear();
    late_.clear();
    Walk(scene_, early_, late_);
    early_.insert(early_.end(), late_.begin(), late_.end());
    if (early_ == order_) return;
    order_.swap(early_);
    ++order_number_;
}

// Cameras that draw into pictures come first: phones are slow at switching between pictures and the screen.
void Drawing::SortCameras() {
    const auto before = [](const Camera* a, const Camera* b) {
        return std::tuple(!a->picture, a->depth, a->Id() >> 24) < std::tuple(!b->picture, b->depth, b->Id() >> 24);
    };
    if (!std::is_sorted(cameras_.begin(), cameras_.end(), before)) std::sort(cameras_.begin(), cameras_.end(), before);
}

bool Drawing::LooksAsBefore() {
    static std::vector<float> sight;
    sight.clear();
    for (const Camera* c : cameras_) {
        const Vec2 size = c->Pixels();
        const View v = c->Sight();
        sight.insert(sight.end(), {size.x, size.y, static_cast<float>(c->picture ? c->picture->picture : 0)});
        sight.insert(sight.end(), std::begin(v.across), std::end(v.across));
        sight.insert(sight.end(), std::begin(v.up), std::end(v.up));
        if (c->clear) sight.insert(sight.end(), {c->clear->r, c->clear->g, c->clear->b, c->clear->a});
        for (const Batch& b : c->batches_) sight.push_back(b.alpha ? *b.alpha : 1);
    }
    const bool same = device->counts.uploads == last_uploads_ && sight == last_sight_;
    last_uploads_ = device->counts.uploads;
    last_sight_.swap(sight);
    if (!same) pulses_.reset();
    else if (!pulses_) pulses_ = Pulses();
    return same && !*pulses_;
}

void Drawing::Draw(Camera& c, float seconds) {
    const Vec2 size = c.Pixels();
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    const View view = c.Sight();
    if (SetApart(c, view)) device->DrawApart(c.list_, c.batches_, view, seconds, width, height);
    device->Begin(c.picture ? c.picture->picture : 0, width, height, c.clear ? &*c.clear : nullptr);
    if (!c.indices_.empty()) device->Draw(c.list_, c.batches_, view, seconds);
}

bool Drawing::Frame(int width, int height, double time, bool also_still) {
    screen = {static_cast<float>(width), static_cast<float>(height)};
    for (std::size_t i = 0; i < changed_.size(); ++i)
        if (SortingItem* s = changed_[i]) {
            s->changed_at_ = -1;
            s->Refresh();
        }
    changed_.clear();
    SendLetters();
    PutInOrder();
    Material::SendChanged(*device);
    device->Vertices(vertices_);
    SortCameras();
    for (Camera* c : cameras_)
        if (const Rect seen = c->Seen(); !IsListed(*c, seen)) List(*c, seen);
    if (LooksAsBefore() && !also_still) return false;
    for (Camera* c : cameras_) Draw(*c, static_cast<float>(std::fmod(time, 3600)));
    return true;
}
