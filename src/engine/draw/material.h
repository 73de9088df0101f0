// Materials: colour effects for renderers, such as tint, sepia and pulsing. A change applies to all renderers that
// share the material. Materials are cheap: a change uploads a few bytes, and renderers with different materials can
// share a draw call.
//
//     image->SetMaterial(Material::Named("UiSepia"));  // Shared with all others that use "UiSepia".
//     image->OwnMaterial().SetAlpha(0.5F);             // Changes only this image.
//     Tween(this).Append(FadeTo(&image->OwnMaterial(), 0, 0.3));
//     Tween(this).Append(LookTo(&image->OwnMaterial(), &Look::cover, Color{1, 1, 1, 0.2F}, 0.25));
//     image->SetMaterial(nullptr);                     // Shows the picture unchanged.
#pragma once
#include <memory>
#include <string_view>
#include "engine/base/geometry.h"
#include "engine/base/json_fwd.h"
#include "engine/scene/tween.h"

class Device;
template <class T>
class Fields;

struct Look {
    Color tint{};
    float saturation = 1, sepia = 0;
    Color cover{1, 1, 1, 0};                 // Mixed into the picture's colours. Its alpha says how much: 0 to 1.
    Color light{0, 0, 0, 0};                 // Added to the picture's colours. Alpha 1: additive blending.
    float pulse_alpha = 0, pulse_light = 0;  // How much alpha falls and light rises during a pulse.
    float pulse_speed = 1, pulse_start = 0;  // Pulses per second, and the phase at the start, 0 to 1.
    float fatten = 0;                        // For text: how far glyph outlines move outward, in em.

    static void Describe(Fields<Look>& f);
};

class Material : public Object {
public:
    explicit Material(const Look& look = {});
    ~Material() override;
    // Finds a material of resources/materials.json. All callers get the same material. If the name is unknown, logs a
    // warning and returns null.
    static std::shared_ptr<Material> Named(std::string_view name);

    const Look& Get() const { return look_; }
    void Set(const Look& look);
    template <class V>
    void Set(V Look::* field, std::type_identity_t<V> value) {
        Look l = look_;
        l.*field = value;
        Set(l);
    }
    float Alpha() const { return look_.tint.a; }
    void SetAlpha(float a) { Set(&Look::tint, {look_.tint.r, look_.tint.g, look_.tint.b, a}); }

    // For drawing.h only. All materials are rows of one table, which the shaders read.
    std::uint16_t Row() const { return row_; }
    static void SendChanged(Device& device);
    static bool Pulses(std::uint16_t row);
    static void SendAllAgain();

private:
    Look look_;
    std::uint16_t row_;
};
void Read(const Json& name, std::shared_ptr<Material>& material);  // For templates: finds a material by its name.

template <class V>
Part LookTo(Material* m, V Look::* field, std::type_identity_t<V> to, double seconds) {
    return To(
        m, [field](Material* of) { return of->Get().*field; }, [field](Material* of, V now) { of->Set(field, now); },
        to, seconds);
}
