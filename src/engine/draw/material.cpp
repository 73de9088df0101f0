/*
 * Keeps the looks of all materials as rows of one table in main memory, laid out as the vertex
 * shader reads them. A material takes a row when it is made and gives it back when it dies.
 * Setting a look rewrites its row and widens the range of changed rows; SendChanged() uploads that
 * range and empties it. Named materials take their looks from a JSON file that is read once.
 */
#include "engine/draw/material.h"
#include "engine/base/json.h"
#include "engine/draw/device.h"
#include "engine/scene/fields.h"
#include "engine/system/resources.h"

namespace {
constexpr int kRowFloats = Device::kTexels * 4;

struct Table {
    std::vector<float> texels;
    std::vector<std::uint16_t> free;
    // Rows from `changed_from` up to, but not including, `changed_to` wait for upload. As `next`
    // starts at 1, no material gets row 0.
    int next = 1, changed_from = 0, changed_to = 1;
    Table() { Write(0, {}); }  // Row 0 is for renderers without a material.

    void Write(int row, const Look& l) {
        // The number of rows is a multiple of 16, as the device uploads blocks of 16 rows.
        texels.resize(std::max(texels.size(), static_cast<std::size_t>((row / 16 + 1) * 16 * kRowFloats)));
        // The shader mixes `keep` parts of the original colour with `rest` parts of grey, which `sepia_color` tints. So
        // one formula gives grey, sepia and everything between.
        const float keep = l.saturation * (1 - l.sepia), rest = 1 - keep;
        const Color sepia_color{1 + 0.18F * l.sepia, 1 - 0.04F * l.sepia, 1 - 0.30F * l.sepia};
        // With a cover alpha of 0.2, the picture keeps 0.8 of its tint and gains 0.2 of the
        // cover's colour.
        const Color tint = l.tint * (1 - l.cover.a), light = l.light + l.cover * l.cover.a;
        // Length, in em, over which the distances stored in a glyph go from 0 to 1 (see Paint::Glyph).
        constexpr float kReach = 16.0F / 48;
        // The order must match Look(0) to Look(4) in the vertex shader. The light's alpha is
        // negative because it lowers the alpha of the result: at 1 that becomes 0, so blending
        // only adds. A `fatten` of 0.05 moves the outline's threshold from 0.5 to 0.5 - 0.05 * 3 =
        // 0.35.
        const float all[][4] = {{tint.r, tint.g, tint.b, l.tint.a},
                                {sepia_color.r * rest, sepia_color.g * rest, sepia_color.b * rest, keep},
                                {light.r, light.g, light.b, -l.light.a},
                                {l.pulse_alpha, l.pulse_light, l.pulse_speed, l.pulse_start},
                                {0.5F - l.fatten / kReach, 0, 0, 0}};
        std::copy_n(all[0], sizeof all / sizeof(float), texels.begin() + row * kRowFloats);
        changed_from = std::min(changed_from, row);
        changed_to = std::max(changed_to, row + 1);
    }
};
Table& Rows() {  // Never destroyed, because static variables may still own materials while the program exits.
    static auto& table = *new Table;
    return table;
}

const OrderedMap<std::string, Look>& NamedLooks() {
    static const auto looks = [] {
        OrderedMap<std::string, Look> all;
        const auto text = Resources::Read("materials.json");
        const Json json = text ? Json::parse(*text, nullptr, false) : Json();
        if (!json.is_object()) LogBook::Error("materials.json is missing or broken");
        for (const auto& [name, value] : json.items()) try {
                all[name] = fields::As<Look>(value);
            } catch (const std::exception& e) { LogBook::Error("materials.json: " + name + ": " + e.what()); }
        return all;
    }();
    return looks;
}
}  // namespace

void Look::Describe(Fields<Look>& f) {
    f.Field("tint", &Look::tint)
        .Field("saturation", &Look::saturation)
        .Field("sepia", &Look::sepia)
        .Field("cover", &Look::cover)
        .Field("light", &Look::light)
        .Field("pulse_alpha", &Look::pulse_alpha)
        .Field("pulse_light", &Look::pulse_light)
        .Field("pulse_speed", &Look::pulse_speed)
        .Field("pulse_start", &Look::pulse_start);
}

// Freed rows are used first. Set() then overwrites what the former owner left in the row.
Material::Material(const Look& look) {
    Table& t = Rows();
    if (!t.free.empty()) {
        row_ = t.free.back();
        t.free.pop_back();
    } else if (t.next < Device::kLooks) row_ = static_cast<std::uint16_t>(t.next++);
    else throw std::length_error("too many materials at once");
    Set(look);
}
Material::~Material() { Rows().free.push_back(row_); }

void Material::Set(const Look& look) { Rows().Write(row_, look_ = look); }

std::shared_ptr<Material> Material::Named(std::string_view name) {
    static std::map<std::string, Handle<Material>, std::less<>> all;  // Handles, so that unused materials are freed.
    const auto look = NamedLooks().find(name);
    if (look == NamedLooks().end()) {
        LogBook::Warning("no material named " + std::string(name));
        return nullptr;
    }
    auto& known = all[look->first];
    // Once the last owner has let go, the material is made anew from the file's look, without any
    // later changes.
    if (Material* m = known.Get()) return Share(m);
    auto made = New<Material>(look->second);
    known = made;
    return made;
}

void Read(const Json& name, std::shared_ptr<Material>& material) {
    const auto text = name.get<std::string>();
    if (!(material = Material::Named(text))) throw TemplateError("no material named " + text);
}

void Material::SendChanged(Device& device) {
    Table& t = Rows();
    // One range covers all changes: if rows 3 and 40 changed, the 38 rows from 3 to 40 are sent.
    if (t.changed_from < t.changed_to) device.Looks(t.texels.data(), t.changed_from, t.changed_to - t.changed_from);
    t.changed_from = Device::kLooks;
    t.changed_to = 0;
}
// Texel 3 starts with `pulse_alpha` and `pulse_light`. If both are 0, speed and phase have no
// effect.
bool Material::Pulses(std::uint16_t row) {
    const float* pulse = &Rows().texels[static_cast<std::size_t>(row * kRowFloats + 3 * 4)];
    return pulse[0] != 0 || pulse[1] != 0;
}
void Material::SendAllAgain() {
    Rows().changed_from = 0;
    // Rows from `next` on have never been handed out.
    Rows().changed_to = Rows().next;
}
