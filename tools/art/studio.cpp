#include "studio.h"

#include <lz4.h>
#include <unistd.h>

#include <atomic>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <thread>

namespace {

namespace fs = std::filesystem;

std::string Key(const std::string& text) {  // FNV-1a: the same on every machine and in every build
    uint64_t hash = 14695981039346656037U;
    for (const unsigned char byte : text) hash = (hash ^ byte) * 1099511628211U;
    char name[17];
    std::snprintf(name, sizeof name, "%016llx", static_cast<unsigned long long>(hash));
    return name;
}

struct Label {
    int width, height;
    double x, y, detail;
};

bool Take(const fs::path& file, Painted& painted) {
    std::ifstream in(file, std::ios::binary);
    Label label;
    if (!in.read(reinterpret_cast<char*>(&label), sizeof label)) return false;
    const std::string packed((std::istreambuf_iterator<char>(in)), {});
    painted = {Picture(label.width, label.height), label.x, label.y, label.detail};
    const int size = int(painted.picture.pixels.size() * 4);
    return LZ4_decompress_safe(packed.data(), reinterpret_cast<char*>(painted.picture.pixels.data()),
                               int(packed.size()), size) == size;
}

// Two painters may put the same picture; each writes a part of its own first.
void Put(const fs::path& file, const Painted& painted) {
    static std::atomic<int> parts = 0;
    const Label label = {painted.picture.width, painted.picture.height, painted.x, painted.y, painted.detail};
    const int size = int(painted.picture.pixels.size() * 4);
    std::string packed(size_t(LZ4_compressBound(size)), '\0');
    packed.resize(size_t(LZ4_compress_default(reinterpret_cast<const char*>(painted.picture.pixels.data()),
                                              packed.data(), size, int(packed.size()))));
    const fs::path half = file.string() + "." + std::to_string(getpid()) + "." + std::to_string(parts++);
    std::ofstream(half, std::ios::binary)
        .write(reinterpret_cast<const char*>(&label), sizeof label)
        .write(packed.data(), std::streamsize(packed.size()));
    fs::rename(half, file);
}

}  // namespace

Shelf::Shelf(const std::string& folder, std::string tool) : folder_(folder), tool_(std::move(tool)) {
    fs::create_directories(folder);
}

Painted Shelf::Get(const std::string& recipe, const std::function<Painted()>& paint) {
    if (folder_.empty()) return paint();
    const std::string key = Key(recipe + tool_);
    {
        const std::lock_guard guard(lock_);
        used_.insert(key);
    }
    Painted painted;
    if (!Take(fs::path(folder_) / key, painted)) Put(fs::path(folder_) / key, painted = paint());
    return painted;
}

void Shelf::Tidy() {
    if (folder_.empty()) return;
    for (const auto& entry : fs::directory_iterator(folder_))
        if (!used_.count(entry.path().filename())) fs::remove(entry.path());
}

std::vector<Painted> PaintAll(const std::vector<Recipe>& recipes, Shelf& shelf) {
    std::vector<Painted> pictures(recipes.size());
    std::atomic<size_t> next = 0;
    std::mutex lock;
    std::string wrong;
    auto work = [&] {
        Painter painter;
        for (size_t k; (k = next++) < recipes.size();) {
            const Recipe& recipe = recipes[k];
            try {
                pictures[k] = shelf.Get(recipe.Text(), [&] {
                    return recipe.svg.empty() ? painter.Paint(recipe.layers) : Painter::PaintSvg(recipe.svg);
                });
            } catch (const std::exception& error) {
                const std::lock_guard guard(lock);
                wrong += recipe.name + ": " + error.what() + "\n";
            }
        }
    };
    std::vector<std::jthread> painters;
    for (unsigned k = 0; k < std::max(1U, std::thread::hardware_concurrency()); ++k) painters.emplace_back(work);
    painters.clear();
    if (!wrong.empty()) throw std::runtime_error(wrong);
    return pictures;
}
