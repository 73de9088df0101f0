// Device: what drawing needs of a graphics chip. One speaks OpenGL ES 3, one only counts (tests without any chip).
// Colours leave the shader with alpha multiplied in; every picture has its top row first.
#pragma once
#include <cstddef>
#include <memory>
#include <optional>
#include <vector>
#include "engine/base/geometry.h"

enum class Paint : std::uint8_t {
    Sprite,
    Glyph,  // a letter from its signed distances: 48 texels high, 0 to 1 over 16 texels, the edge at 0.5
    Hole,   // plain colour, except where the picture has something
};

struct Vertex {  // 20 bytes, in world units
    float x, y;
    std::uint16_t u, v;      // 0 to 65535 over the page
    std::uint32_t color;     // straight alpha, red in the lowest byte
    std::uint16_t material;  // row in the table of looks
    std::uint8_t page;       // of letters, the upper two bits tell the channel: a page has room for four sheets
    std::uint8_t paint;      // two bits; above them the size of the letter: 4 * log2(units) + 32
};

// Who has the same one fades by it as one picture, so that nothing in it shows through the rest.
using SharedAlpha = std::shared_ptr<const float>;

struct Batch {  // a run of indices that is drawn by one call
    std::uint32_t first = 0, count = 0;
    int picture = 0;            // 0: the pages
    SharedAlpha alpha;          // none: 1
    std::optional<Rect> apart;  // drawn into a spare picture first, this part of it: from -1 to 1, as on the screen
};
struct View {
    float across[3], up[3];  // from the world to the screen, -1 to 1
    float pixels;            // of a unit
};

class Device {
public:
    static constexpr int kLooks = 16384, kTexels = 8;  // rows of the table of looks, four floats a texel
    static constexpr int kPage = 1024, kPages = 64;    // texels of a page's side, and how many there can be

    struct Counts {
        int draws = 0, uploads = 0;
        std::size_t bytes = 0;
    } counts;  // since last set to none

    virtual ~Device() = default;
    virtual void Restart() {}  // the system took the chip away for a while: all that was on it is gone
    // Pages hold all sprites and letters, and their smaller levels. A page is there as soon as something is put on it;
    // place and size are multiples of 8.
    virtual void Put(int page, int x, int y, int width, int height, const std::uint8_t* rgba) = 0;
    virtual int NewPicture(int width, int height) = 0;  // to draw into
    virtual void FreePicture(int picture) = 0;

    virtual void Changed(std::size_t first, std::size_t count) = 0;  // vertices that Vertices() must bring over
    virtual void Vertices(const std::vector<Vertex>& all) = 0;
    virtual void Looks(const float* all, int first, int count) = 0;
    virtual void Indices(int list, const std::vector<std::uint32_t>& all) = 0;

    // First those batches that are to be drawn apart, then all onto a picture or the screen.
    virtual void DrawApart(int list, const std::vector<Batch>& batches, const View& view, float time, int width,
                           int height) = 0;
    virtual void Begin(int picture, int width, int height, const Color* clear) = 0;  // 0: the screen
    virtual void Draw(int list, const std::vector<Batch>& batches, const View& view, float time) = 0;
    virtual std::vector<std::uint8_t> Read(int width, int height) = 0;  // the screen, top row first
};

std::unique_ptr<Device> NewGlesDevice();  // needs a current context; throws when the chip can't do it

class CountingDevice : public Device {
public:
    std::size_t indices = 0;  // in the last list
    void Put(int, int, int, int width, int height, const std::uint8_t*) override {
        Upload(static_cast<std::size_t>(width * height) * 4);
    }
    int NewPicture(int, int) override { return ++pictures_; }
    void FreePicture(int) override {}
    void Changed(std::size_t, std::size_t count) override { changed_ += count; }
    void Vertices(const std::vector<Vertex>&) override {
        if (changed_) Upload(changed_ * sizeof(Vertex));
        changed_ = 0;
    }
    void Looks(const float*, int, int count) override { Upload(static_cast<std::size_t>(count) * kTexels * 16); }
    void Indices(int, const std::vector<std::uint32_t>& all) override { Upload((indices = all.size()) * 4); }
    void DrawApart(int, const std::vector<Batch>&, const View&, float, int, int) override { ++counts.draws; }
    void Begin(int, int, int, const Color*) override {}
    void Draw(int, const std::vector<Batch>& batches, const View&, float) override {
        counts.draws += static_cast<int>(batches.size());
    }
    std::vector<std::uint8_t> Read(int width, int height) override {
        return std::vector<std::uint8_t>(static_cast<std::size_t>(width * height * 4));
    }

private:
    void Upload(std::size_t bytes) {
        ++counts.uploads;
        counts.bytes += bytes;
    }
    std::size_t changed_ = 0;
    int pictures_ = 0;
};
