// Drawing: draws what the cameras see, in the right order and with few draw calls.
//
// All renderers keep their vertices, in world units, in one buffer that all cameras share. Per frame, only renderers
// that have changed write their vertices again. Each camera has a list of indices into the buffer, in drawing order.
// The list is rebuilt only if the order changes, or if a renderer enters or leaves the area around the camera's view. A
// frame without changes costs only its draw calls.
#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/material.h"
#include "engine/draw/order.h"

// Renderer::Build() uses this to write the renderer's triangles, in local coordinates.
class Pen {
public:
    // Sets the texture page and the paint of all points that are added afterwards. `letter`: size of the glyph, in
    // local units.
    void Use(int page, Paint paint = Paint::Sprite, float letter = 1);
    // The triangles, as indices of the points. Null: every four points are a quad.
    const std::vector<std::uint16_t>* triangles = nullptr;
    // If set, quads that are given as a Rect are cut off at the edges of this area. Other triangles aren't clipped.
    std::optional<Rect> clip;
    SharedAlpha alpha;  // Set if the renderer fades together with others.
    void Use(const std::shared_ptr<Material>& material) { material_ = material ? material->Row() : std::uint16_t{0}; }
    const Affine& World() const { return world_; }

    void Point(const Vec3& p, float u, float v, std::uint32_t color);
    void Quad(Rect box, Rect uv, std::uint32_t color);  // `uv.top` is the texture coordinate at `box.top`.
    // `corners`: top left, top right, bottom left, bottom right.
    void Quad(const Vec3 (&corners)[4], const Rect& uv, std::uint32_t color);
    static std::uint32_t Pack(const Color& c);

private:
    friend class Renderer;
    Affine world_;
    std::uint16_t material_ = 0;
    std::uint8_t page_ = 0, paint_ = 0;
    std::vector<Vertex> points_;
};

class Renderer : public SortingItem {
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
    // A copy of the material that only this renderer uses. Created when first needed.
    Material& OwnMaterial();
    void OnFieldsAnimated() override { Change(); }

protected:
    // Sets the texture to draw from: a number from Device::NewRenderTexture(), or 0 for the texture pages.
    void SetPicture(int picture) { Put(picture_, picture); }
    template <class T>
    static void DescribeLook(Fields<T>& f) {
        // In templates, "material" is the name of a material.
        f.Field("tint", &Renderer::color_).Field("material", &Renderer::material_);
    }
    virtual void Build(Pen& pen) = 0;
    void Refresh() override;
    // `Pen::triangles` of the last Build(). After changing the triangles, set this to null, so that the cameras' index
    // lists are rebuilt.
    const std::vector<std::uint16_t>* triangles_ = nullptr;

private:
    friend class Drawing;
    // Reserves vertices in Drawing::vertices_. Returns false if the renderer already has enough.
    bool TakeRoom(std::uint32_t count);
    void GiveRoomBack();
    Color color_;
    std::shared_ptr<Material> material_;
    bool own_ = false;
    SharedAlpha alpha_;
    int picture_ = 0, listed_picture_ = 0, listed_layer_ = -1;
    // Position in Drawing::vertices_, number of vertices in the cameras' index lists, and number of reserved vertices.
    std::uint32_t first_ = 0, count_ = 0, room_ = 0;
    bool plain_ = false;  // True if this draws only sprites, without a material or shared alpha.
    Rect bounds_;
};

class Drawing {
public:
    struct Counts {
        // For tests: how many renderers were built, how many piles were sorted (see Pile in order.h), and how many
        // index lists of cameras were rebuilt.
        int built, sorted, listed;
    };
    static inline Counts counts{};
    static inline std::unique_ptr<Device> device;

    static std::optional<int> NewPage();  // Reserves a texture page for the caller. Null if none is left.
    // Returns the value of Vertex::page for a sheet of the GlyphAtlas. Four sheets share a page, one per colour
    // channel.
    static std::uint8_t LetterPage(int sheet);

    static void Open(std::unique_ptr<Device> on);
    static void Restart();  // Uploads everything again. Call when the GL context was lost.
    static void SendAll();  // Also uploads everything again. Call when only the contents of textures may be lost.
    // Draws a frame. If the frame would look like the last one, draws it only if `also_still` is true. Returns true if
    // the frame was drawn.
    static bool Frame(int width, int height, double time, bool also_still = true);
    static inline Vec2 screen{1920, 1080};                    // Size in pixels.
    static std::vector<Renderer*> Order() { return order_; }  // All renderers in drawing order. For tests.

private:
    friend class SortingItem;
    friend class SortingGroup;
    friend class Canvas;
    friend class Renderer;
    friend class Camera;
    static void SendLetters();
    static void PutInOrder();
    static void Sort(Pile& pile);
    static void Walk(Pile& pile, std::vector<Renderer*>& early, std::vector<Renderer*>& late);
    static void SortCameras();
    // True if the camera's index list is up to date and covers the area `seen`.
    static bool IsListed(const Camera& camera, const Rect& seen);
    static void List(Camera& camera, const Rect& seen);
    static void JoinBatches(Camera& camera, const std::vector<float>& covers);
    static bool LooksAsBefore();
    static bool Pulses();  // True if any listed renderer has a pulsing material.
    static void Draw(Camera& camera, float seconds);
    static bool SetApart(Camera& camera, const View& view);

    static inline Pile scene_;  // All items that are in no sorting group.
    static inline std::vector<SortingItem*> changed_;
    static inline bool unsorted_ = false;
    static inline std::vector<Renderer*> order_, early_, late_;
    static inline int pages_ = 0;
    static inline std::vector<int> letter_pages_;
    static inline std::uint64_t order_number_ = 1;  // Increased when the index lists of all cameras must be rebuilt.
    static inline std::vector<Vertex> vertices_;
    static inline std::vector<std::uint32_t> free_[24];  // free_[n]: unused ranges of 2^n vertices.
    static inline std::vector<Camera*> cameras_;

    // Values of the last frame, to find out whether the next one would look the same.
    static inline int last_uploads_ = -1;  // Value of Device::counts.uploads. -1: the next frame must be drawn.
    // Everything that can change without an upload, such as camera positions.
    static inline std::vector<float> last_sight_;
    static inline std::optional<bool> pulses_;  // Result of Pulses(). Null: not known since the last change.
};
