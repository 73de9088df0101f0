// The device on OpenGL ES 3.0: one program, one vertex layout, one blend mode for everything.
#include <GLES3/gl3.h>
#include <array>
#include <map>
#include <stdexcept>
#include <string>
#include <utility>
#include "engine/draw/device.h"
#include "engine/draw/picture_book.h"

namespace {
// One formula paints everything, without a branch: d is a weighted sum of the texel's channels,
// result = color * (texel * keep + d * rest) + light. A sprite's d is its brightness, a letter's how far inside the
// pixel lies, a hole's what is missing. Texts, sprites and all materials so share a draw call.
constexpr const char* kVertexShader = R"(#version 300 es
precision highp float;
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in uint material;
layout(location = 4) in uvec2 page_and_paint;
uniform vec3 across, up;
uniform float pixels, time, alpha;  // pixels of a unit
uniform highp sampler2D looks;
out highp vec3 spot;
out mediump vec4 multiply;
flat out mediump vec4 pick, keep, rest, light;
flat out mediump float shift;

vec4 Look(int i) { return texelFetch(looks, ivec2(int(material & 15u) * 8 + i, int(material >> 4u)), 0); }

void main() {
    vec3 p = vec3(place, 1.0);
    gl_Position = vec4(dot(across, p), dot(up, p), 0.0, 1.0);
    spot = vec3(uv, float(page_and_paint.x & 63u));
    uint paint = page_and_paint.y & 3u;
    vec4 tint = Look(0) * color, pulse = Look(3);
    float wave = pulse.x + pulse.y == 0.0 ? 0.0 : 0.5 - 0.5 * cos(6.2831853 * fract(pulse.z * time + pulse.w));
    pick = vec4(0.299, 0.587, 0.114, 0.0);
    shift = 0.0;
    if (paint == 0u) {
        vec4 old = Look(1);
        keep = vec4(old.aaa, 1.0);
        rest = vec4(old.rgb, 0.0);
        light = Look(2) + vec4(vec3(pulse.y * wave), 0.0);
    } else {
        keep = light = vec4(0.0);
        rest = vec4(1.0);
        if (paint == 2u) {
            pick = vec4(0.0, 0.0, 0.0, -1.0);
            shift = 1.0;
        } else {
            float letter = exp2(float(page_and_paint.y >> 2u) / 4.0 - 8.0) * pixels;
            float sharp = max(letter / 3.0, 1.0);  // 16 of 48 texels lie between 0 and 1
            pick = sharp * vec4(equal(uvec4(0u, 1u, 2u, 3u), uvec4(page_and_paint.x >> 6u)));
            shift = 0.5 - sharp * Look(4).x;
        }
    }
    tint.a *= 1.0 - pulse.x * wave;
    multiply = vec4(tint.rgb * tint.a, tint.a) * alpha;
})";

constexpr const char* kFragmentShader = R"(#version 300 es
precision mediump float;
precision mediump sampler2DArray;  // has no default
in highp vec3 spot;                // mediump cannot tell the texels of a page apart
in vec4 multiply;
flat in vec4 pick, keep, rest, light;
flat in float shift;
uniform sampler2DArray pages;
out vec4 result;

void main() {
    vec4 c = texture(pages, spot);
    float d = min(dot(c, pick) + shift, 1.0);
    result = multiply * (c * keep + d * rest) + c.a * multiply.a * light;
})";

GLuint Compile(GLenum kind, const char* text) {
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (good) return shader;
    std::array<char, 2000> log{};
    glGetShaderInfoLog(shader, log.size(), nullptr, log.data());
    throw std::runtime_error(std::string("shader: ") + log.data());
}

class GlesDevice : public Device {
    static constexpr std::size_t kRun = 1024;  // vertices brought over together
    // A frame under way still reads the last copy, so each change goes to the one used longest ago.
    struct Copy {
        GLuint vertices = 0, layout = 0;
        std::size_t size = 0;
        std::vector<bool> changed;
    };

    static constexpr int kLevels = 4;  // of a page, each half as wide as the last

    GLuint program_ = 0, atlas_ = 0, looks_ = 0, bound_ = 0;
    int pages_ = 0;
    GLint across_, up_, pixels_, time_, alpha_;
    std::array<Copy, 3> copies_;
    std::size_t copy_ = 0;
    bool changed_ = false;
    std::vector<GLuint> lists_;
    struct Picture {
        int width = 0, height = 0;
        GLuint texture = 0, frame = 0;
    };
    std::map<int, Picture> pictures_;  // their numbers are ours: they stay the same when the chip has lost all
    int numbers_ = 0;
    int spare_ = 0, spare_width_ = 0, spare_height_ = 0;  // the picture for what is drawn apart
    int width_ = 0, height_ = 0;                          // of what is drawn onto now
    Copy whole_;                                          // one quad over all of it

    void Upload(std::size_t bytes) {
        ++counts.uploads;
        counts.bytes += bytes;
    }
    void Bind(GLuint pages) {
        if (bound_ != pages) glBindTexture(GL_TEXTURE_2D_ARRAY, bound_ = pages);
    }
    static GLuint Texture(GLenum unit, GLenum kind, GLint smaller, GLint larger) {
        GLuint t = 0;
        glGenTextures(1, &t);
        glActiveTexture(unit);
        glBindTexture(kind, t);
        glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, smaller);
        glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, larger);
        glTexParameteri(kind, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(kind, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        return t;
    }

    // Room for more pages, with what is on them. An array can't grow, so a larger one takes over.
    void Grow(int pages) {
        const GLuint old = atlas_;
        atlas_ = bound_ = Texture(GL_TEXTURE0, GL_TEXTURE_2D_ARRAY, GL_LINEAR_MIPMAP_LINEAR, GL_LINEAR);
        glTexStorage3D(GL_TEXTURE_2D_ARRAY, kLevels, GL_RGBA8, kPage, kPage, pages);
        GLuint reader = 0;
        glGenFramebuffers(1, &reader);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, reader);
        for (int page = 0; page < pages_; ++page)
            for (int i = 0; i < kLevels; ++i) {
                glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, old, i, page);
                glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, i, 0, 0, page, 0, 0, kPage >> i, kPage >> i);
            }
        glDeleteFramebuffers(1, &reader);
        glDeleteTextures(1, &old);
        pages_ = pages;
    }

    static void Lay(Copy& c) {
        glGenVertexArrays(1, &c.layout);
        glGenBuffers(1, &c.vertices);
        glBindVertexArray(c.layout);
        glBindBuffer(GL_ARRAY_BUFFER, c.vertices);
        for (GLuint i = 0; i < 5; ++i) glEnableVertexAttribArray(i);
        const auto at = [](std::size_t offset) { return reinterpret_cast<const void*>(offset); };
        constexpr GLsizei size = sizeof(Vertex);
        glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, size, at(offsetof(Vertex, x)));
        glVertexAttribPointer(1, 2, GL_UNSIGNED_SHORT, GL_TRUE, size, at(offsetof(Vertex, u)));
        glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, size, at(offsetof(Vertex, color)));
        glVertexAttribIPointer(3, 1, GL_UNSIGNED_SHORT, size, at(offsetof(Vertex, material)));
        glVertexAttribIPointer(4, 2, GL_UNSIGNED_BYTE, size, at(offsetof(Vertex, page)));
    }
    void Aim(int list, const View& view, float time) {
        glUniform3fv(across_, 1, view.across);
        glUniform3fv(up_, 1, view.up);
        glUniform1f(pixels_, view.pixels);
        glUniform1f(time_, time);
        glBindVertexArray(copies_[copy_].layout);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, lists_[static_cast<std::size_t>(list)]);
    }
    void Draw(const Batch& b, float alpha) {
        glUniform1f(alpha_, alpha);
        Bind(b.picture ? pictures_[b.picture].texture : atlas_);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(b.count), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(std::size_t{b.first} * 4));
        ++counts.draws;
    }
    // An array of one page: for the same program.
    void Make(Picture& p) {
        p.texture = bound_ = Texture(GL_TEXTURE0, GL_TEXTURE_2D_ARRAY, GL_LINEAR, GL_LINEAR);
        glTexStorage3D(GL_TEXTURE_2D_ARRAY, 1, GL_RGBA8, p.width, p.height, 1);
        glGenFramebuffers(1, &p.frame);
        glBindFramebuffer(GL_FRAMEBUFFER, p.frame);
        glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, p.texture, 0, 0);
    }
    // What was drawn apart comes onto the rest.
    void Blend(const Rect& part, float alpha) {
        constexpr float kSame[][3] = {{1, 0, 0}, {0, 1, 0}};
        const auto pixel = [](float at, int size) {
            return static_cast<GLint>((at + 1) / 2 * static_cast<float>(size));
        };
        const GLint left = pixel(part.left, width_), bottom = pixel(part.bottom, height_);
        glScissor(left, bottom, pixel(part.right, width_) + 1 - left, pixel(part.top, height_) + 1 - bottom);
        glEnable(GL_SCISSOR_TEST);
        glUniform3fv(across_, 1, kSame[0]);
        glUniform3fv(up_, 1, kSame[1]);
        glUniform1f(alpha_, alpha);
        Bind(pictures_[spare_].texture);
        glBindVertexArray(whole_.layout);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
        glDisable(GL_SCISSOR_TEST);
        ++counts.draws;
    }

public:
    GlesDevice() { Restart(); }

    void Restart() override {
        program_ = glCreateProgram();
        glAttachShader(program_, Compile(GL_VERTEX_SHADER, kVertexShader));
        glAttachShader(program_, Compile(GL_FRAGMENT_SHADER, kFragmentShader));
        glLinkProgram(program_);
        glUseProgram(program_);
        glUniform1i(glGetUniformLocation(program_, "pages"), 0);
        glUniform1i(glGetUniformLocation(program_, "looks"), 1);
        across_ = glGetUniformLocation(program_, "across");
        up_ = glGetUniformLocation(program_, "up");
        pixels_ = glGetUniformLocation(program_, "pixels");
        time_ = glGetUniformLocation(program_, "time");
        alpha_ = glGetUniformLocation(program_, "alpha");
        looks_ = Texture(GL_TEXTURE1, GL_TEXTURE_2D, GL_NEAREST, GL_NEAREST);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA32F, 16 * kTexels, kLooks / 16);
        atlas_ = 0;
        Grow(std::max(std::exchange(pages_, 0), 4));
        glEnable(GL_BLEND);
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        for (auto& [number, picture] : pictures_) Make(picture);
        lists_.clear();
        for (Copy& c : copies_) Lay(c = {});
        Lay(whole_);
        constexpr std::uint32_t kWhite = ~0U;
        constexpr Vertex corners[] = {{-1, -1, 0, 0, kWhite, 0, 0, 0},
                                      {1, -1, 65535, 0, kWhite, 0, 0, 0},
                                      {-1, 1, 0, 65535, kWhite, 0, 0, 0},
                                      {1, 1, 65535, 65535, kWhite, 0, 0, 0}};
        glBufferData(GL_ARRAY_BUFFER, sizeof corners, corners, GL_STATIC_DRAW);
    }

    void Put(int page, int x, int y, int width, int height, const std::uint8_t* rgba) override {
        if (page >= pages_) Grow(page + 1 + pages_ / 2);
        Upload(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4);
        Bind(atlas_);
        PictureBook::Texels level;
        for (int i = 0; i < kLevels; ++i) {
            if (i > 0) level = PictureBook::Halved(i == 1 ? rgba : level.data(), width >> (i - 1), height >> (i - 1));
            glTexSubImage3D(GL_TEXTURE_2D_ARRAY, i, x >> i, y >> i, page, width >> i, height >> i, 1, GL_RGBA,
                            GL_UNSIGNED_BYTE, i ? level.data() : rgba);
        }
    }
    int NewPicture(int width, int height) override {
        Make(pictures_[++numbers_] = {width, height});
        return numbers_;
    }
    void FreePicture(int picture) override {
        const auto i = pictures_.find(picture);
        if (i == pictures_.end()) return;
        glDeleteFramebuffers(1, &i->second.frame);
        glDeleteTextures(1, &i->second.texture);
        if (bound_ == i->second.texture) bound_ = 0;
        pictures_.erase(i);
    }

    void Changed(std::size_t first, std::size_t count) override {
        changed_ = true;
        for (Copy& c : copies_) {
            if (c.changed.size() <= (first + count) / kRun) c.changed.resize((first + count) / kRun + 1, true);
            for (std::size_t i = first / kRun; i <= (first + count - 1) / kRun; ++i) c.changed[i] = true;
        }
    }
    void Vertices(const std::vector<Vertex>& all) override {
        if (!std::exchange(changed_, false)) return;
        copy_ = (copy_ + 1) % copies_.size();
        Copy& c = copies_[copy_];
        glBindBuffer(GL_ARRAY_BUFFER, c.vertices);
        if (c.size < all.size()) {
            c.size = all.capacity();
            glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(c.size * sizeof(Vertex)), nullptr, GL_DYNAMIC_DRAW);
            c.changed.assign(c.changed.size(), true);
        }
        for (std::size_t i = 0; i < c.changed.size(); ++i) {
            if (!c.changed[i]) continue;
            const std::size_t first = i * kRun;
            while (i < c.changed.size() && c.changed[i]) c.changed[i++] = false;
            const std::size_t end = std::min(i * kRun, all.size());
            if (first >= end) continue;
            glBufferSubData(GL_ARRAY_BUFFER, static_cast<GLintptr>(first * sizeof(Vertex)),
                            static_cast<GLsizeiptr>((end - first) * sizeof(Vertex)), &all[first]);
            Upload((end - first) * sizeof(Vertex));
        }
    }
    void Looks(const float* all, int first, int count) override {
        const int top = first / 16, rows = (first + count - 1) / 16 - top + 1;
        glActiveTexture(GL_TEXTURE1);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, top, 16 * kTexels, rows, GL_RGBA, GL_FLOAT, all + top * 16 * kTexels * 4);
        glActiveTexture(GL_TEXTURE0);
        Upload(static_cast<std::size_t>(rows) * 16 * kTexels * 16);
    }
    void Indices(int list, const std::vector<std::uint32_t>& all) override {
        const auto i = static_cast<std::size_t>(list);
        if (lists_.size() <= i) lists_.resize(i + 1);
        if (!lists_[i]) glGenBuffers(1, &lists_[i]);
        glBindVertexArray(copies_[copy_].layout);  // the binding below is a part of it
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, lists_[i]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(all.size() * 4), all.data(), GL_DYNAMIC_DRAW);
        Upload(all.size() * 4);
    }

    void DrawApart(int list, const std::vector<Batch>& batches, const View& view, float time, int width,
                   int height) override {
        if (spare_width_ != width || spare_height_ != height) {
            if (spare_) FreePicture(spare_);
            spare_ = NewPicture(spare_width_ = width, spare_height_ = height);
        }
        constexpr Color kNothing{0, 0, 0, 0};
        Begin(spare_, width, height, &kNothing);
        Aim(list, view, time);
        for (const Batch& b : batches)
            if (b.apart) Draw(b, 1);
    }
    void Begin(int picture, int width, int height, const Color* clear) override {
        width_ = width;
        height_ = height;
        Bind(atlas_);  // never read what is being drawn
        glBindFramebuffer(GL_FRAMEBUFFER, picture ? pictures_[picture].frame : 0);
        glViewport(0, 0, width, height);
        if (!clear) return;
        glClearColor(clear->r * clear->a, clear->g * clear->a, clear->b * clear->a, clear->a);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    void Draw(int list, const std::vector<Batch>& batches, const View& view, float time) override {
        Aim(list, view, time);
        for (const Batch& b : batches) {
            if (!b.apart) {
                Draw(b, b.alpha ? *b.alpha : 1);
                continue;
            }
            Blend(*b.apart, *b.alpha);
            Aim(list, view, time);
        }
    }
    std::vector<std::uint8_t> Read(int width, int height) override {
        const auto row = static_cast<std::size_t>(width) * 4;
        std::vector<std::uint8_t> pixels(row * static_cast<std::size_t>(height));
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        for (std::size_t a = 0, b = pixels.size() - row; a < b; a += row, b -= row)
            std::swap_ranges(pixels.begin() + static_cast<std::ptrdiff_t>(a),
                             pixels.begin() + static_cast<std::ptrdiff_t>(a + row),
                             pixels.begin() + static_cast<std::ptrdiff_t>(b));
        return pixels;
    }
};
}  // namespace

std::unique_ptr<Device> NewGlesDevice() { return std::make_unique<GlesDevice>(); }
