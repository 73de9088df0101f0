#include "engine/draw/atlas_file.h"
#include <lz4.h>
#include <lz4hc.h>
#include <cstring>
#include <fstream>
#include <nlohmann/json.hpp>

namespace {
using Path = std::filesystem::path;

Path PageFile(const Path& folder, int page) { return folder / ("page" + std::to_string(page) + ".lz4"); }
constexpr std::size_t Bytes(int level) {
    const std::size_t side = static_cast<std::size_t>(AtlasFile::kSize) >> level;
    return side * side * 4;
}
auto Wrong(const Path& file, const std::string& what) { return tl::unexpected(file.string() + ": " + what); }

AtlasFile::Done Save(const Path& file, const std::string& bytes) {
    std::ofstream out(file, std::ios::binary);
    out.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    out.close();
    if (!out) return Wrong(file, "can't be written");
    return {};
}
tl::expected<std::string, std::string> Load(const Path& file, std::uintmax_t most) {
    std::error_code error;
    const auto size = std::filesystem::file_size(file, error);
    if (error) return Wrong(file, "is not there");
    if (size > most) return Wrong(file, "is too large");
    std::string bytes(size, '\0');
    std::ifstream in(file, std::ios::binary);
    if (!in.read(bytes.data(), static_cast<std::streamsize>(size))) return Wrong(file, "can't be read");
    return bytes;
}
nlohmann::json Sides(const Rect& r) { return {r.left, r.bottom, r.right, r.top}; }
Rect SidesOf(const nlohmann::json& j) { return {j.at(0), j.at(1), j.at(2), j.at(3)}; }
}  // namespace

AtlasFile::Done AtlasFile::Write(const Path& folder, const AtlasFile& atlas) {
    nlohmann::json pictures = nlohmann::json::object();
    for (const Picture& p : atlas.pictures) {
        nlohmann::json entry{{"page", p.page}, {"at", {p.x, p.y, p.width, p.height}}, {"box", Sides(p.box)}};
        if (p.border != Rect{}) entry["border"] = Sides(p.border);
        pictures[p.name] = std::move(entry);
    }
    return Save(folder / "atlas.json",
                nlohmann::json{{"pages", atlas.pages}, {"pictures", std::move(pictures)}}.dump());
}

tl::expected<AtlasFile, std::string> AtlasFile::Read(const Path& folder) {
    const Path file = folder / "atlas.json";
    const auto text = Load(file, 16 << 20);
    if (!text) return tl::unexpected(text.error());
    try {
        const auto json = nlohmann::json::parse(*text);
        AtlasFile atlas;
        atlas.pages = json.at("pages");
        if (atlas.pages < 0 || atlas.pages > kMostPages) return Wrong(file, "names too many pages");
        for (const auto& [name, entry] : json.at("pictures").items()) {
            const auto& at = entry.at("at");
            Picture p{name, entry.at("page"), at.at(0), at.at(1), at.at(2), at.at(3), SidesOf(entry.at("box")), {}};
            if (entry.contains("border")) p.border = SidesOf(entry["border"]);
            const auto inside = [](int from, int length) {
                return from >= 0 && length >= 0 && from <= kSize && length <= kSize - from;
            };
            if (p.page < 0 || p.page >= atlas.pages || !inside(p.x, p.width) || !inside(p.y, p.height))
                return Wrong(file, name + " stands outside its page");
            atlas.pictures.push_back(std::move(p));
        }
        return atlas;
    } catch (const nlohmann::json::exception& e) { return Wrong(file, e.what()); }
}

// Each level: its packed length in four bytes, lowest first, then the packed texels.
AtlasFile::Done AtlasFile::WritePage(const Path& folder, int page, const Page& levels) {
    std::string bytes;
    for (int i = 0; i < kLevels; ++i) {
        const auto& level = levels[static_cast<std::size_t>(i)];
        if (level.size() != Bytes(i)) return Wrong(PageFile(folder, page), "a level has the wrong size");
        std::string packed(static_cast<std::size_t>(LZ4_compressBound(static_cast<int>(level.size()))), '\0');
        const int length = LZ4_compress_HC(reinterpret_cast<const char*>(level.data()), packed.data(),
                                           static_cast<int>(level.size()), static_cast<int>(packed.size()), 4);
        if (length <= 0) return Wrong(PageFile(folder, page), "can't be packed");
        for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(length >> shift);
        bytes.append(packed, 0, static_cast<std::size_t>(length));
    }
    return Save(PageFile(folder, page), bytes);
}

tl::expected<AtlasFile::Page, std::string> AtlasFile::ReadPage(const Path& folder, int page) {
    const Path file = PageFile(folder, page);
    const auto bytes = Load(file, 64 << 20);
    if (!bytes) return tl::unexpected(bytes.error());
    Page levels;
    std::size_t at = 0;
    for (int i = 0; i < kLevels; ++i) {
        if (bytes->size() - at < 4) return Wrong(file, "ends early");
        std::uint32_t length = 0;
        for (int shift = 0; shift < 32; shift += 8)
            length |= static_cast<std::uint32_t>(static_cast<unsigned char>((*bytes)[at++])) << shift;
        if (bytes->size() - at < length) return Wrong(file, "ends early");
        auto& level = levels[static_cast<std::size_t>(i)];
        level.resize(Bytes(i));
        const int got = LZ4_decompress_safe(bytes->data() + at, reinterpret_cast<char*>(level.data()),
                                            static_cast<int>(length), static_cast<int>(level.size()));
        if (got != static_cast<int>(level.size())) return Wrong(file, "is damaged");
        at += length;
    }
    return levels;
}
