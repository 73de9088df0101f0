// Sprites: pictures by name. Each comes onto a page of the graphics chip when it is first asked for, and leaves when
// room is needed and nobody holds it any more. What cameras draw into are pictures of their own. Lengths are in
// reference pixels.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include "engine/draw/picture_book.h"

struct Sprite {
    std::string name;
    std::uint8_t page = 0;
    Rect uv;                            // of its page, 0 to 1; top is the upper row
    Rect box;                           // around its pivot
    Rect border;                        // how much of each side keeps its size when stretched
    int picture = 0;                    // of the device, instead of the pages
    std::shared_ptr<const void> place;  // on the page, kept as long as the sprite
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
    // Opens a picture book; another one stays open. Of a broken one there are no pictures, and the log says why.
    static void Load(const std::filesystem::path& folder);

    static std::shared_ptr<const Sprite> Get(std::string_view name);  // none, said once in the log, for an unknown one
    static bool Has(std::string_view name);
    static void Add(std::shared_ptr<const Sprite> sprite);  // replaces one of the same name
    static void Clear();
    static void SendAgain();  // all that are on a page, to a device that doesn't know them

    // Both stand around their middle. One to draw into, which needs a device and ends with its sprite, ...
    static std::shared_ptr<const Sprite> NewPicture(int width, int height);
    // ... and a downloaded one, PNG or JPEG.
    static tl::expected<std::shared_ptr<const Sprite>, std::string> FromBytes(std::string_view bytes);
};
