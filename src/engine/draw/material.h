// Materials: what becomes of a picture's colours on their way to the screen. Whoever shares one changes with it; a
// change costs a few bytes and never breaks a batch.
//
//     image->SetMaterial(Material::Named("UiSepia"));  // the look of all that share it
//     image->OwnMaterial().SetAlpha(0.5F);             // of this one alone, from now on
//     Tween(this).Append(FadeTo(&image->OwnMaterial(), 0, 0.3));
//     Tween(this).Append(LookTo(&image->OwnMaterial(), &Look::cover, Color{1, 1, 1, 0.2F}, 0.25));
//     image->SetMaterial(nullptr);                     // as it is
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
    Color cover{1, 1, 1, 0};                 // painted over the picture; its alpha: how thickly
    Color light{0, 0, 0, 0};                 // added where the picture is; its alpha: 1 = lights up what lies below
    float pulse_alpha = 0, pulse_light = 0;  // how far alpha sinks and light rises in each wave
    float pulse_speed = 1, pulse_start = 0;  // waves a second, and where in the wave it starts
    float fatten = 0;                        // of texts: in heights of the letter

    static void Describe(Fields<Look>& f);
};

class Material : public Object {
public:
    explicit Material(const Look& look = {});
    ~Material() override;
    // One of resources/materials.json, the same for all who ask. None, told in the log, for an unknown name.
    static std::shared_ptr<Material> Named(std::string_view name);

    const Look& Get() const { return look_; }
    void Set(const Look& look);
    template <class V>
    void Set(V Look::*field, std::type_identity_t<V> value) {
        Look l = look_;
        l.*field = value;
        Set(l);
    }
    float Alpha() const { return look_.tint.a; }
    void SetAlpha(float a) { Set(&Look::tint, {look_.tint.r, look_.tint.g, look_.tint.b, a}); }

    // For drawing: they are rows of one table that the shader reads.
    std::uint16_t Row() const { return row_; }
    static void SendChanged(Device& device);
    static bool Pulses(std::uint16_t row);
    static void SendAllAgain();

private:
    Look look_;
    std::uint16_t row_;
};
void Read(const Json& name, std::shared_ptr<Material>& material);  // in templates: one by its name

template <class V>
Part LookTo(Material* m, V Look::*field, std::type_identity_t<V> to, double seconds) {
    return To(
        m, [field](Material* of) { return of->Get().*field; }, [field](Material* of, V now) { of->Set(field, now); },
        to, seconds);
}
