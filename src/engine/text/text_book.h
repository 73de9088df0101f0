// Fonts, looks (outlines and shadows of letters), gradients, icons and text styles. Most come from resources/text.json.
// Tags and styles refer to them by name. After changing any of them in code, call Changed(): all labels are then laid
// out again.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include "engine/base/json_fwd.h"
#include "engine/base/ordered_map.h"
#include "engine/text/fonts.h"
#include "engine/text/words.h"

struct Sprite;
template <class T>
class Fields;

// One layer of a TextLook. Layers are drawn from back to front, each for the whole text, so that no outline covers the
// next letter.
struct TextLayer {
    std::optional<Color> color;  // Empty: the colour of the text.
    float grow = 0, drop = 0;    // In em: thicker by `grow`, lower by `drop`.
    static void Describe(Fields<TextLayer>& f);
};
using TextLook = std::vector<TextLayer>;
struct TextGradient {
    Color top, bottom;
};

// A picture within a text. Lengths are in em.
struct TextIcon {
    static constexpr float kMiddle = 0.34F;  // Middle of capital letters, above the baseline.
    std::shared_ptr<const Sprite> sprite;
    Vec2 corner{0, -0.2F}, size{1, 1};  // `corner`: lower left, relative to the pen on the baseline.
    float advance = 1;
};
using IconSet = std::map<std::string, TextIcon, std::less<>>;  // Icons with their own size and position.

struct TextStyle {
    std::string font = "Text", look = "Plain", icons = "Common";
    Color color;
    float size = 0;  // Font size for labels that don't set their own.
    float line = 0;  // Line height in em. 0: the font's own.
    static void Describe(Fields<TextStyle>& f);
};

class TextBook {
public:
    std::map<std::string, Font, std::less<>> fonts;
    std::map<std::string, TextLook, std::less<>> looks;
    std::map<std::string, TextGradient, std::less<>> gradients;
    std::map<std::string, IconSet, std::less<>> icons;
    std::map<int, TextStyle> styles;
    Words words;  // Word list of the current language. Empty if the language has spaces between words.

    // Maps the name of an icon to the name of its picture; "" if both are the same. Used for icons that are neither in
    // the text's icon set nor in "Common".
    std::function<std::string(std::string_view)> sprite_of;
    // Positions for some of the icons from `sprite_of`, by name; all others are centred on the letters. `corner` and
    // `advance` are in pixels of the picture, whose longer side counts as 1.2 em.
    struct IconPlace {
        Vec2 corner;  // Upper left corner, relative to the pen on the baseline.
        float scale = 1, advance = 0;
    };
    std::map<std::string, IconPlace, std::less<>> icon_places;

    // Adds all entries of resources/text.json. Invalid ones are logged and skipped; the result is then false.
    bool Load();
    bool Load(const Json& book, const std::string& fonts_folder);
    void SetLanguage(const std::string& language);  // Selects the faces and words of the language.
    void Changed() { ++edition_; }
    int Edition() const { return edition_; }

    // Unknown styles and fonts are replaced by the first one, unknown looks by a plain one, so that every text is
    // visible. FontOf returns null if there are no fonts at all.
    const TextStyle& Style(int id) const;
    const Font* FontOf(std::string_view name) const;
    const TextLook& LookOf(std::string_view name) const;
    std::optional<TextIcon> IconOf(std::string_view set, std::string_view name) const;

private:
    struct FaceFile {
        std::string file;
        int index = 0;
        bool fatten = false;
        OrderedMap<std::string, int> languages;  // Language -> index of its face in the file.
        // Language -> name of the face that replaces this one, because it matches the language's own letters better.
        OrderedMap<std::string, std::string> instead;
        static void Describe(Fields<FaceFile>& f);
    };
    std::shared_ptr<Face> OpenFace(const FaceFile& from);
    bool OpenFont(const std::string& font);

    std::map<std::string, FaceFile, std::less<>> files_;
    std::map<std::string, std::vector<std::string>, std::less<>> faces_of_;  // Font -> names of its faces.
    // Open faces, by file and index. Never removed, because texts point to them.
    std::map<std::pair<std::string, int>, std::shared_ptr<Face>> open_;
    std::string language_;
    int edition_ = 1;
};

TextBook& Texts();
