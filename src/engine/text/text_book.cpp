#include "engine/text/text_book.h"
#include "engine/base/json.h"
#include "engine/draw/sprites.h"
#include "engine/scene/fields.h"
#include "engine/system/resources.h"

TextBook& Texts() {
    static TextBook book;
    return book;
}

void TextLayer::Describe(Fields<TextLayer>& f) {
    f.Field("color", &TextLayer::color).Field("grow", &TextLayer::grow).Field("drop", &TextLayer::drop);
}
void TextStyle::Describe(Fields<TextStyle>& f) {
    f.Field("font", &TextStyle::font)
        .Field("look", &TextStyle::look)
        .Field("icons", &TextStyle::icons)
        .Field("color", &TextStyle::color)
        .Field("size", &TextStyle::size)
        .Field("line", &TextStyle::line);
}
void TextBook::FaceFile::Describe(Fields<FaceFile>& f) {
    f.Field("file", &FaceFile::file)
        .Field("index", &FaceFile::index)
        .Field("fatten", &FaceFile::fatten)
        .Field("languages", &FaceFile::languages)
        .Field("instead", &FaceFile::instead);
}

namespace {
template <class Map>
auto* Named(const Map& all, std::string_view name) {
    const auto i = all.find(name);
    return i == all.end() ? nullptr : &i->second;
}
template <class Map>
auto* NamedOrFirst(const Map& all, std::string_view name) {
    auto* found = Named(all, name);
    return found || all.empty() ? found : &all.begin()->second;
}
}  // namespace

bool TextBook::Load() {
    const auto text = Resources::Read("text.json");
    const Json book = text ? Json::parse(*text, nullptr, false) : Json();
    if (!book.is_object()) {
        LogBook::Error("texts: text.json is missing or broken");
        return false;
    }
    return Load(book, (Resources::Folder() / "fonts").string());
}
bool TextBook::Load(const Json& book, const std::string& fonts_folder) {
    bool good = true;
    const auto each = [&](const char* section, auto read) {
        if (!book.contains(section)) return;
        for (const auto& [name, value] : book[section].items()) {
            try {
                read(name, value);
            } catch (const std::exception& e) {
                LogBook::Error("texts: " + std::string(section) + "." + name + ": " + e.what());
                good = false;
            }
        }
    };
    each("faces", [&](const std::string& name, const Json& j) {
        auto& face = files_[name] = fields::As<FaceFile>(j);
        face.file = fonts_folder + "/" + face.file;
    });
    each("fonts", [&](const std::string& name, const Json& j) {
        faces_of_[name] = j.get<std::vector<std::string>>();
        good &= OpenFont(name);
    });
    each("looks", [&](const std::string& name, const Json& j) { looks[name] = fields::As<TextLook>(j); });
    each("gradients", [&](const std::string& name, const Json& j) {
        gradients[name] = {fields::As<Color>(j.at(0)), fields::As<Color>(j.at(1))};
    });
    each("styles", [&](const std::string& id, const Json& j) { styles[std::stoi(id)] = fields::As<TextStyle>(j); });
    Changed();
    return good;
}

std::shared_ptr<Face> TextBook::OpenFace(const FaceFile& from) {
    const auto* own = Named(from.languages, language_);
    const int index = own ? *own : from.index;
    auto& face = open_[{from.file, index}];
    if (!face) face = std::make_shared<Face>(from.file, index, from.fatten);
    return face;
}
bool TextBook::OpenFont(const std::string& name) {
    Font font;
    bool good = true;
    for (const auto& face : faces_of_[name]) {
        try {
            const auto* file = Named(files_, face);
            if (const auto* other = file ? Named(file->instead, language_) : nullptr) file = Named(files_, *other);
            if (!file) throw std::runtime_error("there is no face named " + face);
            font.faces.push_back(OpenFace(*file));
            if (Named(file->languages, language_)) font.own = font.faces.back();
        } catch (const std::exception& e) {
            LogBook::Error("texts: fonts." + name + ": " + e.what());
            good = false;
        }
    }
    if (!font.faces.empty()) fonts[name] = std::move(font);
    return good;
}
void TextBook::SetLanguage(const std::string& language) {
    if (language_ == language) return;
    language_ = language;
    const auto list = Resources::Read("words/" + language + ".json");
    words = Words(list ? Json::parse(*list).get<std::vector<std::string>>() : std::vector<std::string>());
    for (const auto& [font, faces] : faces_of_) OpenFont(font);
    Changed();
}

const TextStyle& TextBook::Style(int id) const {
    static const TextStyle kNone;
    const auto i = styles.find(id);
    return i != styles.end() ? i->second : styles.empty() ? kNone : styles.begin()->second;
}
const Font* TextBook::FontOf(std::string_view name) const { return NamedOrFirst(fonts, name); }
const TextLook& TextBook::LookOf(std::string_view name) const {
    static const TextLook kPlain(1);
    const auto* look = Named(looks, name);
    return look ? *look : kPlain;
}
std::optional<TextIcon> TextBook::IconOf(std::string_view set, std::string_view name) const {
    for (const std::string_view from : {set, std::string_view("Common")})
        if (const auto* own = Named(icons, from))
            if (const auto* icon = Named(*own, name)) return *icon;
    std::string picture = sprite_of ? sprite_of(name) : std::string();
    if (picture.empty()) picture = name;
    TextIcon icon{Sprites::Has(picture) ? Sprites::Get(picture) : nullptr};
    if (!icon.sprite) return {};
    // In em: the longer side of the picture, and the space on its left and right.
    constexpr float kHeight = 1.2F, kGap = 0.12F;
    const Vec2 own = icon.sprite->box.Size();
    icon.size = own * (kHeight / std::max(own.x, own.y));
    icon.corner = {kGap, TextIcon::kMiddle - icon.size.y / 2};
    icon.advance = icon.size.x + 2 * kGap;
    if (const auto* place = Named(icon_places, name)) {
        const float em = kHeight / std::max(own.x, own.y);
        icon.size = icon.size * place->scale;
        icon.corner = place->corner * em - Vec2{0, icon.size.y};
        icon.advance = place->advance * em;
    }
    return icon;
}
