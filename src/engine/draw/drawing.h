// Drawing: what the cameras see, in the right order, in as few draw calls as can be.
//
// Every renderer keeps its triangles, in world units, in one store of vertices that all cameras share. Per frame only
// those that changed write theirs again. A camera is a list of indices into the store, in drawing order; it is made
// anew only when the order changes or when something enters or leaves its sight. A still scene costs its draw calls.
#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/order.h"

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

protected:
    void SetPicture(int picture) { Put(picture_, picture); }  // of the device, instead of the pages
    template <class T>
    static void DescribeLook(Fields<T>& f) {
        f.Field("tint", &Renderer::color_).Field("material", &Renderer::material_);  // by its name
    }
    virtual void Build(Pen& pen) = 0;
    void Refresh() override;
    const std::vector<std::uint16_t>* triangles_ = nullptr;  // as listed; none: quads

private:
    friend class Drawing;
    bool TakeRoom(std::uint32_t count);  // in the store; false: it has as much
    void GiveRoomBack();
    Color color_;
    std::shared_ptr<Material> material_;
    bool own_ = false;
    SharedAlpha alpha_;
    int picture_ = 0, listed_picture_ = 0, seen_by_ = -1;
    std::uint32_t first_ = 0, count_ = 0, room_ = 0;  // in the store; count: how many are listed
    bool plain_ = false;                              // sprites without a material
    Rect bounds_;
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
    static void PutInOrder();
    static void Sort(Pile& pile);
    static void Walk(Pile& pile, std::vector<Renderer*>& early, std::vector<Renderer*>& late);
    static void SortCameras();
    static bool IsListed(const Camera& camera, const Rect& seen);  // all that it sees, in today's order
    static void List(Camera& camera, const Rect& seen);
    static void JoinBatches(Camera& camera, const std::vector<float>& covers);
    static bool LooksAsBefore();
    static bool Pulses();  // anything that is listed, by its material
    static void Draw(Camera& camera, float seconds);
    static bool SetApart(Camera& camera, const View& view);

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

    // Of the last frame, to tell whether the next would look the same.
    static inline int last_uploads_ = -1;          // that the device had seen; -1: nothing was shown yet
    static inline std::vector<float> last_sight_;  // all that can change without an upload
    static inline std::optional<bool> pulses_;     // none: not known since the last change
};
