// Sprites: pictures by name. They stand on the pages of the atlases, or, when they came from outside, in a picture of
// their own. Lengths are in reference pixels.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include "engine/draw/atlas_file.h"

struct Sprite {
    std::string name;
    std::uint8_t page = 0;
    Rect uv;          // of its page, 0 to 1; top is the upper row
    Rect box;         // around its pivot
    Rect border;      // how much of each side keeps its size when stretched
    int picture = 0;  // of the device, instead of the pages
    ~Sprite();
};

enum class Fill { None, FromLeft, FromRight, FromBottom, FromTop };
Rect PartOf(const Rect& box, Fill from, float amount);  // what a bar filled so far shows

// A sprite stretched over a box, in up to nine pieces: its borders keep their size, or shrink together where there is
// no room for them. `unit`: how long a reference pixel is there; 0: no borders. Only what lies in `seen` is left.
// Answers how many.
struct SpritePiece {
    Rect box, uv;
};
int Stretch(const Sprite& sprite, const Rect& box, float unit, const Rect& seen, SpritePiece (&pieces)[9]);

struct Sprites {
    // An atlas: its pictures are known at once, its pages load beside the game until Finish(), which waits for them and
    // hands them to the device. Of a broken atlas there are no pictures, and the log says why.
    static void Load(const std::filesystem::path& folder);
    static int Pages();
    static void Finish();

    static std::shared_ptr<const Sprite> Get(std::string_view name);  // none, said once in the log, for an unknown one
    static bool Has(std::string_view name);
    static void Add(std::shared_ptr<const Sprite> sprite);  // replaces one of the same name
    static void Clear();

    // A downloaded picture, PNG or JPEG, around its middle. Needs a device.
    static tl::expected<std::shared_ptr<const Sprite>, std::string> FromBytes(std::string_view bytes);
};
