// Drawing: what the cameras see, in the right order, in as few draw calls as can be.
//
// Every renderer keeps its triangles, in world units, in one store of vertices that all cameras share. Per frame only
// those that changed write theirs again. A camera is a list of indices into the store, in drawing order; it is made
// anew only when the order changes or when something enters or leaves its sight. A still scene costs its draw calls.
//
// Order: queues up to 2500 first. Then sorting layer, sorting order, queue, z from far to near, age. A sorting group
// is one item among the others, and its own items sort inside it.
#pragma once
#include <optional>
#include "engine/draw/device.h"
#include "engine/draw/material.h"
#include "engine/scene/scene.h"

struct Sprite;
template <class T>
class Fields;

struct SortKey {
    std::uint64_t group = 0, place = 0;  // layer, order, queue; z and age
    auto operator<=>(const SortKey&) const = default;
};
class Sorted;
struct Pile {
    std::vector<Sorted*> items;
    bool unsorted = false, hidden = false;
    SceneObject* by_tree = nullptr;
};

// What has a place in the order: a renderer or a group.
class Sorted : public Behaviour {
public:
    static constexpr int kEarly = 2500;  // the last queue that is drawn before all others

    int SortingLayer() const { return layer_; }
    int SortingOrder() const { return order_; }
    void SetSortingLayer(int layer) { Put(layer_, layer); }
    void SetSortingOrder(int order) { Put(order_, order); }
    void SetQueue(int queue) { Put(queue_, queue); }
    bool LeavesGroup() const { return leaves_; }
    void SetLeavesGroup(bool on) { Put(leaves_, on); }  // sorts against the whole scene

    void OnEnabled() override;
    void OnDisabled() override;
    void OnMoved() override { Change(); }

protected:
    // What templates may say of the order; for the Describe of those that derive.
    template <class T>
    static void DescribeOrder(Fields<T>& f) {
        f.Field("layer", &Sorted::layer_)
            .Field("order", &Sorted::order_)
            .Field("queue", &Sorted::queue_)
            .Field("leaves", &Sorted::leaves_);
    }
    void Change();  // Refresh() before the next drawing
    template <class V>
    void Put(V& field, std::type_identity_t<V> value) {
        field = std::move(value);
        Change();
    }
    virtual void Refresh();
    Pile* inside_ = nullptr;  // of a group

private:
    friend class Drawing;
    friend class SortingGroup;
    friend class Canvas;
    void Leave();
    SortKey Key() const;
    std::int32_t layer_ = 0, order_ = 0, queue_ = 3000;
    bool leaves_ = false, on_ = false;
    int changed_at_ = -1;  // in the list of those to refresh
    SortKey key_;
    Pile* home_ = nullptr;
    std::size_t place_ = 0;  // in home_
};

// Everything below it sorts as one item.
class SortingGroup : public Sorted {
public:
    template <class T>
    static void Describe(Fields<T>& f) {
        DescribeOrder(f);
    }
    SortingGroup() { inside_ = &pile_; }
    bool Shown() const { return !pile_.hidden; }
    void SetShown(bool on);  // off: neither seen nor touched, while all in it lives on
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    Pile pile_;
};

// A group whose items are drawn in the order of the tree, parents first.
class Canvas : public SortingGroup {
public:
    template <class T>
    static void Describe(Fields<T>&) {}
    void OnEnabled() override {
        pile_.by_tree = Where();
        SortingGroup::OnEnabled();
    }
    void OnReordered() override;
};

// Writes the triangles of one renderer, in its object's own space.
class Pen {
public:
    void Use(int page, Paint paint = Paint::Sprite, float letter = 1);  // for what follows; size of letters in units
    const std::vector<std::uint16_t>* triangles = nullptr;              // none: every four points are a quad
    std::optional<Rect> clip;
    SharedAlpha alpha;  // of all that stand next to it and have the same
    void Use(const std::shared_ptr<Material>& material) { material_ = material ? material->Row() : std::uint16_t{0}; }
    const Affine& World() const { return world_; }

    void Point(const Vec3& p, float u, float v, std::uint32_t color);
    void Quad(Rect box, Rect uv, std::uint32_t color);  // uv.top belongs to box.top
    // Its corners: top left, top right, bottom left, bottom right.
    void Quad(const Vec3 (&corners)[4], const Rect& uv, std::uint32_t color);
    static std::uint32_t Pack(const Color& c);

private:
    friend class Renderer;
    Affine world_;
    std::uint16_t material_ = 0;
    std::uint8_t page_ = 0, paint_ = 0;
    std::vector<Vertex> points_;
};

class Renderer : public Sorted {
public:
    ~Renderer() override;
    const Color& GetColor() const { return color_; }
    void SetColor(const Color& c) { Put(color_, c); }
    float Alpha() const { return color_.a; }
    void SetAlpha(float a) { Put(color_.a, a); }

    const std::shared_ptr<Material>& SharedMaterial() const { return material_; }
    void SetMaterial(std::shared_ptr<Material> m) {
        material_ = std::move(m);
        own_ = false;
        Change();
    }
    Material& OwnMaterial();  // a copy that only this renderer uses, from the first call on
    void OnFieldsMoved() override { Change(); }
    void SetPicture(int picture) { Put(picture_, picture); }  // of the device, instead of the pages

protected:
    template <class T>
    static void DescribeLook(Fields<T>& f) {
        f.Field("tint", &Renderer::color_).Field("material", &Renderer::material_);  // by its name
    }
    virtual void Build(Pen& pen) = 0;
    void Refresh() override;
    const std::vector<std::uint16_t>* triangles_ = nullptr;  // as listed; none: quads

private:
    friend class Drawing;
    Color color_;
    std::shared_ptr<Material> material_;
    bool own_ = false;
    SharedAlpha alpha_;
    int picture_ = 0, listed_picture_ = 0, seen_by_ = -1;
    std::uint32_t first_ = 0, count_ = 0, room_ = 0;  // in the store; count: how many are listed
    Rect bounds_;
};

// Orthographic, looking along z; may turn about z.
class Camera : public Behaviour {
public:
    template <class T>
    static void Describe(Fields<T>& f) {
        f.Field("depth", &Camera::depth).Field("size", &Camera::size);
    }
    static constexpr std::uint32_t kWorld = 0xFF;  // layers 0 to 7; windows have those from 31 down

    std::uint32_t mask = ~0U;               // one bit for each render layer
    int depth = 0;                          // higher ones draw over lower ones
    float size = 5;                         // half the height it shows, in units
    std::optional<Color> clear;             // none: it draws over what is there
    std::shared_ptr<const Sprite> picture;  // instead of the screen: a Sprites::NewPicture, to be shown by others

    static std::vector<Camera*> All();  // from back to front
    Vec2 Pixels() const;                // of what it draws onto
    Vec2 ToWorld(Vec2 pixel) const;     // pixels from the lower left
    Vec2 ToScreen(Vec2 world) const;

    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Drawing;
    friend class Renderer;
    Affine Eye() const;  // where it stands and how it is turned; its object's scale has no say
    int list_ = -1;
    std::uint32_t listed_mask_ = 0;
    std::uint64_t listed_order_ = 0;
    Rect kept_;  // a little more than it shows: whatever is in here is in its list
    std::vector<std::uint32_t> indices_;
    std::vector<Batch> batches_;
};

class Drawing {
public:
    struct Counts {
        int built, sorted, listed;  // renderers written, piles sorted, camera lists made
    };
    static inline Counts counts{};
    static inline std::unique_ptr<Device> device;

    static std::optional<int> NewPage();        // of the device, for its taker's use; none: all are taken
    static std::uint8_t LetterPage(int sheet);  // four sheets of letters share a page, one a channel

    static void Open(std::unique_ptr<Device> on);
    static void Restart();  // when the device has lost all
    // Answers whether it drew: a picture like the last one is drawn only when told to.
    static bool Frame(int width, int height, double time, bool also_still = true);
    static inline Vec2 screen{1920, 1080};                    // pixels
    static std::vector<Renderer*> Order() { return order_; }  // as last drawn, for tests

private:
    friend class Sorted;
    friend class SortingGroup;
    friend class Canvas;
    friend class Renderer;
    friend class Camera;
    static void SendAll();
    static void SendLetters();
    static void Sort(Pile& pile);
    static void Walk(Pile& pile, std::vector<Renderer*>& early, std::vector<Renderer*>& late);
    static void List(Camera& camera, const Rect& seen);
    static bool SetApart(Camera& camera, const View& view);
    static bool Pulses();  // anything that is listed, by its material

    static inline Pile scene_;  // all that is in no group
    static inline std::vector<Sorted*> changed_;
    static inline bool unsorted_ = false;
    static inline std::vector<Renderer*> order_, early_, late_;
    static inline int pages_ = 0;
    static inline std::vector<int> letter_pages_;
    static inline std::uint64_t order_number_ = 1;  // lists made for another one are old
    static inline std::vector<Vertex> store_;
    static inline std::vector<std::uint32_t> free_[24];  // by size: 4, 8, 16 ...
    static inline std::vector<Camera*> cameras_;
};
