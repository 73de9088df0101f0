// What texts are made of, by name: fonts, looks, gradients, icons and styles, as resources/text.json lists them.
// Styles and tags name them; code may change any of them and then calls Changed(), and every label lays out anew.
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

// A look is drawn layer by layer, back to front, each over the whole text, so that no outline covers a neighbour.
struct TextLayer {
    std::optional<Color> color;  // none: the text's own
    float grow = 0, drop = 0;    // em: thicker by, lower by
    static void Describe(Fields<TextLayer>& f);
};
using TextLook = std::vector<TextLayer>;
struct TextGradient {
    Color top, bottom;
};

struct TextIcon {                            // a picture between letters; lengths in em
    static constexpr float kMiddle = 0.34F;  // of capitals, above the baseline
    std::shared_ptr<const Sprite> sprite;
    Vec2 corner{0, -0.2F}, size{1, 1};  // its lower left, from the pen on the baseline
    float advance = 1;
};
using IconSet = std::map<std::string, TextIcon, std::less<>>;  // those with measures of their own

struct TextStyle {
    std::string font = "Text", look = "Plain", icons = "Common";
    Color color;
    float size = 0;  // 0: the label keeps its own
    float line = 0;  // em from line to line; 0: the font's
    static void Describe(Fields<TextStyle>& f);
};

class TextBook {
public:
    std::map<std::string, Font, std::less<>> fonts;
    std::map<std::string, TextLook, std::less<>> looks;
    std::map<std::string, TextGradient, std::less<>> gradients;
    std::map<std::string, IconSet, std::less<>> icons;
    std::map<int, TextStyle> styles;
    Words words;  // of the language

    // Where neither a text's own icon set nor "Common" has an icon, a picture becomes one: that which this answers for
    // its name, else that of the same name.
    std::function<std::string(std::string_view)> sprite_of;
    // Those of these names lie as it says, not around the middle of the letters. In pixels of the picture, whose longer
    // side is a little taller than capitals.
    struct IconPlace {
        Vec2 corner;  // its upper left, from the pen on the baseline
        float scale = 1, advance = 0;
    };
    std::map<std::string, IconPlace, std::less<>> icon_places;

    // Adds what the resources list. What is broken is logged and left out: false.
    bool Load();
    bool Load(const Json& book, const std::string& fonts_folder);
    void SetLanguage(const std::string& language);  // picks the faces that are made for it, and its words
    void Changed() { ++edition_; }
    int Edition() const { return edition_; }

    // Unknown names give the first that there is, so that a text shows whatever its style says; none when there is
    // none.
    const TextStyle& Style(int id) const;
    const Font* FontOf(std::string_view name) const;
    const TextLook& LookOf(std::string_view name) const;
    std::optional<TextIcon> IconOf(std::string_view set, std::string_view name) const;

private:
    struct FaceFile {
        std::string file;
        int index = 0;
        bool fatten = false;
        OrderedMap<std::string, int> languages;        // language -> index in the file
        OrderedMap<std::string, std::string> instead;  // language -> the face that goes better with its own letters
        static void Describe(Fields<FaceFile>& f);
    };
    std::shared_ptr<Face> Open(const FaceFile& from);
    bool Fill(const std::string& font);

    std::map<std::string, FaceFile, std::less<>> files_;
    std::map<std::string, std::vector<std::string>, std::less<>> faces_of_;  // font -> names of files_
    std::map<std::pair<std::string, int>, std::shared_ptr<Face>> open_;      // kept: laid out texts point at them
    std::string language_;
    int edition_ = 1;
};

TextBook& Texts();
