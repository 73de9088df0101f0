/*
 * Stores sheets of pictures in a folder as two files: a JSON file with the sizes and places of
 * sheets and pictures, and a file with the LZ4 blocks of all sheets, one after another. Write()
 * packs the sheets on several threads and notes where each block starts. Read() loads and checks
 * only the JSON; ReadSheet() then fetches a single sheet by its noted place. WithMargin() and
 * Halved() work on texels in memory, four bytes each.
 */
#include "engine/draw/picture_book.h"
#include <lz4.h>
#include <lz4hc.h>
#include <atomic>
#include <cstring>
#include <fstream>
#include <nlohmann/json.hpp>
#include <thread>

namespace {
using Path = std::filesystem::path;
using Json = nlohmann::json;

Path Names(const Path& folder) { return folder / "pictures.json"; }
Path Sheets(const Path& folder) { return folder / "pictures.lz4"; }
auto Wrong(const Path& file, const std::string& what) { return tl::unexpected(file.string() + ": " + what); }
// SidesOf() reads the sides in this same order.
Json Sides(const Rect& r) { return {r.left, r.bottom, r.right, r.top}; }
Rect SidesOf(const Json& j) { return {j.at(0), j.at(1), j.at(2), j.at(3)}; }
std::size_t Bytes(const PictureBook::Sheet& s) {
    return static_cast<std::size_t>(s.width) * static_cast<std::size_t>(s.height) * 4;
}
bool Fits(int length) { return length > 0 && length <= PictureBook::kMost && length % PictureBook::kStep == 0; }
// Compares without adding `from` and `length`, as that sum could overflow with numbers from a
// damaged file. For 60, 8 and 64 it tests 8 <= 4 and fails.
bool Inside(int from, int length, int all) { return from >= 0 && length >= 0 && from <= all && length <= all - from; }

// All sheets at once: packing takes most of the time of writing.
std::vector<std::string> Packed(const std::vector<PictureBook::Texels>& texels) {
    std::vector<std::string> all(texels.size());
    std::atomic<std::size_t> next = 0;
    std::vector<std::jthread> packers;
    for (unsigned i = 0; i < std::max(1U, std::thread::hardware_concurrency()); ++i)
        packers.emplace_back([&] {
            // The counter gives each index to just one thread, so the threads write to different
            // strings and need no lock. The results keep the order of the sheets, whichever thread
            // is faster.
            for (std::size_t k; (k = next++) < texels.size();) {
                const int size = static_cast<int>(texels[k].size());
                all[k].resize(static_cast<std::size_t>(LZ4_compressBound(size)));
                const int length = LZ4_compress_HC(reinterpret_cast<const char*>(texels[k].data()), all[k].data(), size,
                                                   static_cast<int>(all[k].size()), 6);
                // LZ4 returns 0 if it fails, which leaves an empty string.
                all[k].resize(static_cast<std::size_t>(std::max(0, length)));
            }
        });
    // Destroying a jthread waits for its end. This must happen before `all` is returned, as the
    // threads still write to it.
    packers.clear();
    return all;
}
}  // namespace

PictureBook::Texels PictureBook::WithMargin(const Texels& picture, int width, int height, bool seamless, Sheet& sheet) {
    // Adds both margins, then rounds up to a multiple of kStep, which Fits() demands. If kMargin
    // were 2 and kStep 4, a length of 5 would become 12.
    const auto side = [](int length) { return (length + 2 * kMargin + kStep - 1) / kStep * kStep; };
    sheet = {side(width), side(height)};
    Texels texels(Bytes(sheet));
    const int rim = seamless ? kMargin : 0;
    const auto at = [](int x, int y, int row) { return static_cast<std::size_t>(y * row + x) * 4; };
    // For a seamless picture the loop also runs over the margin, where clamping repeats the
    // nearest edge texel: x = -1 reads column 0. Otherwise the margin stays empty. Width and
    // height must be at least 1, or the clamp has no valid range.
    for (int y = -rim; y < height + rim; ++y)
        for (int x = -rim; x < width + rim; ++x)
            std::copy_n(&picture[at(std::clamp(x, 0, width - 1), std::clamp(y, 0, height - 1), width)], 4,
                        &texels[at(x + kMargin, y + kMargin, sheet.width)]);
    return texels;
}

// The channels stand side by side in pairs, with room for the sums.
PictureBook::Texels PictureBook::Halved(const std::uint8_t* picture, int width, int height) {
    // kPair picks every second byte, so each channel has 16 bits to itself. Four channels and the
    // rounding add up to at most 4 * 255 + 2 = 1022, so nothing spills into the neighbour. Adding
    // 2 before dividing by 4 rounds halves up: 10, 10, 11 and 11 give 44 / 4 = 11.
    constexpr std::uint32_t kPair = 0x00FF00FF, kRound = 0x00020002;
    const auto at = [&](int x, int y) {
        std::uint32_t texel = 0;
        std::memcpy(&texel, picture + (static_cast<std::size_t>(y) * static_cast<std::size_t>(width) + x) * 4, 4);
        return texel;
    };
    // A side of length 1 has no second texel, so the step is 0 and the same texel counts twice.
    // With an odd width of 5, the result is 2 wide and column 4 is left out.
    const int right = width > 1, below = height > 1, w = std::max(1, width / 2), h = std::max(1, height / 2);
    Texels half(static_cast<std::size_t>(w) * static_cast<std::size_t>(h) * 4);
    std::uint8_t* to = half.data();
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x, to += 4) {
            const std::uint32_t a = at(2 * x, 2 * y), b = at(2 * x + right, 2 * y), c = at(2 * x, 2 * y + below),
                                d = at(2 * x + right, 2 * y + below);
            const auto sum = [&](int shift) {
                return (a >> shift & kPair) + (b >> shift & kPair) + (c >> shift & kPair) + (d >> shift & kPair) +
                       kRound;
            };
            // The shift pushes low bits of the upper channel into the lower one's half; the mask
            // removes them.
            const std::uint32_t mean = (sum(0) >> 2 & kPair) | (sum(8) >> 2 & kPair) << 8;
            std::memcpy(to, &mean, 4);
        }
    return half;
}

PictureBook::Done PictureBook::Write(const Path& folder, PictureBook book, const std::vector<Texels>& texels) {
    const auto packed = Packed(texels);
    std::ofstream out(Sheets(folder), std::ios::binary);
    std::uint64_t at = 0;
    for (std::size_t i = 0; i < book.sheets.size(); ++i) {
        Sheet& s = book.sheets[i];
        // The test of `i` must come before `texels[i]` and `packed[i]` are used.
        if (!Fits(s.width) || !Fits(s.height) || i >= texels.size() || texels[i].size() != Bytes(s))
            return Wrong(Sheets(folder), "sheet " + std::to_string(i) + " has a wrong size");
        // `book` is a copy, so the caller's sheets don't get these values. Blocks of 1000 and 700
        // bytes start at 0 and 1000.
        s.at = at;
        s.packed = packed[i].size();
        at += s.packed;
        out << packed[i];
    }
    // Closing writes out what is still buffered, so the check below also notices a late failure.
    out.close();
    if (!out) return Wrong(Sheets(folder), "can't be written");

    Json sheets = Json::array(), pictures = Json::object();
    for (const Sheet& s : book.sheets) sheets.push_back({s.width, s.height, s.at, s.packed});
    for (const Picture& p : book.pictures) {
        Json entry{{"sheet", p.sheet}, {"at", {p.x, p.y, p.width, p.height}}, {"box", Sides(p.box)}};
        if (p.border != Rect{}) entry["border"] = Sides(p.border);
        // Names are keys, so of two pictures with the same name the later one stays. Read()
        // returns the pictures sorted by name.
        pictures[p.name] = std::move(entry);
    }
    std::ofstream names(Names(folder));
    names << Json{{"sheets", std::move(sheets)}, {"pictures", std::move(pictures)}};
    names.close();
    if (!names) return Wrong(Names(folder), "can't be written");
    return {};
}

tl::expected<PictureBook, std::string> PictureBook::Read(const Path& folder) {
    const Path file = Names(folder);
    std::ifstream in(file);
    if (!in) return Wrong(file, "is not there");
    try {
        const Json json = Json::parse(in);
        PictureBook book;
        // Sheets come first, since each picture is checked against the size of its sheet.
        for (const Json& s : json.at("sheets")) {
            book.sheets.push_back({s.at(0), s.at(1), s.at(2), s.at(3)});
            if (!Fits(book.sheets.back().width) || !Fits(book.sheets.back().height))
                return Wrong(file, "a sheet has a wrong size");
        }
        for (const auto& [name, entry] : json.at("pictures").items()) {
            const Json& at = entry.at("at");
            Picture p{name, entry.at("sheet"), at.at(0), at.at(1), at.at(2), at.at(3), SidesOf(entry.at("box")), {}};
            if (entry.contains("border")) p.border = SidesOf(entry["border"]);
            if (p.sheet < 0 || p.sheet >= static_cast<int>(book.sheets.size()))
                return Wrong(file, name + " has no sheet");
            const Sheet& sheet = book.sheets[static_cast<std::size_t>(p.sheet)];
            if (!Inside(p.x, p.width, sheet.width) || !Inside(p.y, p.height, sheet.height))
                return Wrong(file, name + " stands outside its sheet");
            book.pictures.push_back(std::move(p));
        }
        return book;
    } catch (const Json::exception& e) { return Wrong(file, e.what()); }
}

tl::expected<PictureBook::Texels, std::string> PictureBook::ReadSheet(const Path& folder, const Sheet& sheet) {
    const Path file = Sheets(folder);
    Texels texels(Bytes(sheet));
    // Packing never yields more than this bound, so a larger number is refused before memory is
    // reserved for it.
    if (sheet.packed > static_cast<std::uint64_t>(LZ4_compressBound(static_cast<int>(texels.size()))))
        return Wrong(file, "names a sheet that is too large");
    std::string packed(sheet.packed, '\0');
    std::ifstream in(file, std::ios::binary);
    in.seekg(static_cast<std::streamoff>(sheet.at));
    if (!in.read(packed.data(), static_cast<std::streamsize>(packed.size()))) return Wrong(file, "ends early");
    const int got = LZ4_decompress_safe(packed.data(), reinterpret_cast<char*>(texels.data()),
                                        static_cast<int>(packed.size()), static_cast<int>(texels.size()));
    // LZ4 returns the number of bytes unpacked, or a negative number for broken data. A block that
    // is too short is refused too.
    if (got != static_cast<int>(texels.size())) return Wrong(file, "is damaged");
    return texels;
}
