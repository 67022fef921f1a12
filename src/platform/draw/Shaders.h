#pragma once

namespace Platform {

// Written for OpenGL 3.3 and OpenGL ES 3.0 alike; the version line is put before them.

inline constexpr char vertexShader[] = R"(
uniform vec4 view; // the world's point in the middle, and the scale to -1..1
uniform sampler2D places;
uniform sampler2DArray pictures;

layout(location = 0) in vec2 position;
layout(location = 1) in vec2 corner;
layout(location = 2) in vec4 vertexFactor;
layout(location = 3) in vec4 vertexLight;
layout(location = 4) in vec4 vertexDark;
layout(location = 5) in uint slot;

out vec2 place;
out vec4 factor;
flat out vec3 light;
flat out vec3 dark;
flat out vec4 bounds;
flat out float page;
flat out float plain;

void main() {
    vec4 texels = texelFetch(places, ivec2(int(slot & 255u), int(slot >> 8)), 0);
    vec2 size = vec2(textureSize(pictures, 0).xy);
    page = floor((texels.y + 0.5 * texels.w) / size.y);
    texels.y -= page * size.y;
    place = (texels.xy + corner * texels.zw) / size;
    vec2 opposite = texels.xy + texels.zw;
    bounds = vec4(min(texels.xy, opposite) + 0.5, max(texels.xy, opposite) - 0.5) / size.xyxy;
    plain = slot == 0u ? 1.0 : 0.0;
    factor = vertexFactor;
    light = vertexLight.rgb;
    dark = vertexDark.rgb;
    gl_Position = vec4((position - view.xy) * view.zw, 0.0, 1.0);
}
)";

inline constexpr char fragmentShader[] = R"(
uniform sampler2DArray pictures;

in vec2 place;
in vec4 factor;
flat in vec3 light;
flat in vec3 dark;
flat in vec4 bounds;
flat in float page;
flat in float plain; // above 0: no picture, all white

layout(location = 0) out vec4 color;

#ifdef BLURRED

uniform float radius; // in pixels of the screen
uniform bool behind;  // `pictures` is what the screen shows so far

// Around the place, from smaller copies of the picture, so that few looks make it smooth.
vec4 Look() {
    vec2 size = vec2(textureSize(pictures, 0).xy), middle = behind ? gl_FragCoord.xy / size : place;
    vec2 across = behind ? vec2(1.0 / size.x, 0.0) : dFdx(place), up = behind ? vec2(0.0, 1.0 / size.y) : dFdy(place);
    float detail = max(0.0, log2(radius * max(length(across * size), length(up * size)) / 3.0));
    vec4 sum = vec4(0.0);
    float weights = 0.0;
    for (float i = 0.5; i < 40.0; i += 1.0) {
        float reach = sqrt(i / 40.0), weight = exp(-2.0 * reach * reach);
        vec2 part = radius * reach * vec2(cos(i * 2.39996), sin(i * 2.39996));
        sum += weight * textureLod(pictures, vec3(middle + across * part.x + up * part.y, 0.0), detail);
        weights += weight;
    }
    return sum / weights;
}

#else

// A pixel that covers many texels is their mean.
vec4 Look() {
    vec2 across = dFdx(place), up = dFdy(place), size = vec2(textureSize(pictures, 0).xy);
    if (plain > 0.0)
        return vec4(1.0);
    float steps = clamp(ceil(max(length(across * size), length(up * size)) - 0.25), 1.0, 6.0);
    if (steps == 1.0)
        return textureLod(pictures, vec3(clamp(place, bounds.xy, bounds.zw), page), 0.0);
    vec4 sum = vec4(0.0);
    for (float i = 0.5; i < steps * steps; i += 1.0) {
        float row = floor(i / steps);
        vec2 part = vec2(i - row * steps, row + 0.5) / steps - 0.5;
        vec2 there = clamp(place + across * part.x + up * part.y, bounds.xy, bounds.zw);
        sum += textureLod(pictures, vec3(there, page), 0.0);
    }
    return sum / (steps * steps);
}

#endif

void main() {
    vec4 picture = Look();
    float bright = dot(picture.rgb, vec3(0.299, 0.587, 0.114)) / max(picture.a, 0.001);
    vec3 added = mix(dark, light, bright) * picture.a;
    color = vec4(min(picture.rgb * factor.rgb + added, picture.a), picture.a) * factor.a;
}
)";

} // namespace Platform
