// The GLSL shaders.
//
// Texts, sprites and all materials can share a draw call, since one formula without branches draws them all:
//
//     d = weighted sum of the texel's channels
//     result = color * (texel * keep + d * rest) + light
//
// The vertex shader sets the weights, `keep`, `rest` and `light`. For a sprite, `d` is the brightness. For a glyph, `d`
// is how much of the pixel lies inside the outline. For a hole (Paint::Hole), `d` is how transparent the picture is.
#pragma once

inline constexpr const char* kVertexShader = R"(#version 300 es
precision highp float;
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in uint material;
layout(location = 4) in uvec2 page_and_paint;
uniform vec3 across, up;
uniform float pixels, time, alpha;  // pixels of a unit
uniform highp sampler2D looks;
out highp vec3 spot;
out mediump vec4 multiply;
flat out mediump vec4 pick, keep, rest, light;
flat out mediump float shift;

vec4 Look(int i) { return texelFetch(looks, ivec2(int(material & 15u) * 8 + i, int(material >> 4u)), 0); }

void main() {
    vec3 p = vec3(place, 1.0);
    gl_Position = vec4(dot(across, p), dot(up, p), 0.0, 1.0);
    spot = vec3(uv, float(page_and_paint.x & 63u));
    uint paint = page_and_paint.y & 3u;
    vec4 tint = Look(0) * color, pulse = Look(3);
    float wave = pulse.x + pulse.y == 0.0 ? 0.0 : 0.5 - 0.5 * cos(6.2831853 * fract(pulse.z * time + pulse.w));
    pick = vec4(0.299, 0.587, 0.114, 0.0);
    shift = 0.0;
    if (paint == 0u) {
        vec4 old = Look(1);
        keep = vec4(old.aaa, 1.0);
        rest = vec4(old.rgb, 0.0);
        light = Look(2) + vec4(vec3(pulse.y * wave), 0.0);
    } else {
        keep = light = vec4(0.0);
        rest = vec4(1.0);
        if (paint == 2u) {
            pick = vec4(0.0, 0.0, 0.0, -1.0);
            shift = 1.0;
        } else {
            float letter = exp2(float(page_and_paint.y >> 2u) / 4.0 - 8.0) * pixels;
            float sharp = max(letter / 3.0, 1.0);  // 16 of 48 texels lie between 0 and 1
            pick = sharp * vec4(equal(uvec4(0u, 1u, 2u, 3u), uvec4(page_and_paint.x >> 6u)));
            shift = 0.5 - sharp * Look(4).x;
        }
    }
    tint.a *= 1.0 - pulse.x * wave;
    multiply = vec4(tint.rgb * tint.a, tint.a) * alpha;
})";

inline constexpr const char* kFragmentShader = R"(#version 300 es
precision mediump float;
precision mediump sampler2DArray;  // has no default
in highp vec3 spot;                // mediump cannot tell the texels of a page apart
in vec4 multiply;
flat in vec4 pick, keep, rest, light;
flat in float shift;
uniform sampler2DArray pages;
out vec4 result;

void main() {
    vec4 c = texture(pages, spot);
    float d = min(dot(c, pick) + shift, 1.0);
    result = multiply * (c * keep + d * rest) + c.a * multiply.a * light;
})";

// Faster shaders, for sprites without a material.
inline constexpr const char* kPlainVertexShader = R"(#version 300 es
precision highp float;
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 4) in uvec2 page_and_paint;
uniform vec3 across, up;
uniform float alpha;
out highp vec3 spot;
out mediump vec4 multiply;

void main() {
    vec3 p = vec3(place, 1.0);
    gl_Position = vec4(dot(across, p), dot(up, p), 0.0, 1.0);
    spot = vec3(uv, float(page_and_paint.x & 63u));
    multiply = vec4(color.rgb * color.a, color.a) * alpha;
})";

inline constexpr const char* kPlainFragmentShader = R"(#version 300 es
precision mediump float;
precision mediump sampler2DArray;
in highp vec3 spot;
in vec4 multiply;
uniform sampler2DArray pages;
out vec4 result;

void main() { result = multiply * texture(pages, spot); })";
