#pragma once

namespace Platform {

// The shaders work with OpenGL 3.3 and OpenGL ES 3.0. `Renderer::MakeProgram` adds the version line.

inline constexpr char vertexShader[] = R"(
uniform vec4 view; // xy: the world position in the middle of the target; zw: the scale from the world to -1..1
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

void main() {
    vec4 texels = texelFetch(places, ivec2(int(slot & 255u), int(slot >> 8)), 0);
    vec2 size = vec2(textureSize(pictures, 0).xy);
    page = floor((texels.y + 0.5 * texels.w) / size.y);
    texels.y -= page * size.y;
    place = (texels.xy + corner * texels.zw) / size;
    vec2 middle = texels.xy + 0.5 * texels.zw, reach = max(0.5 * abs(texels.zw) - 0.5, 0.0);
    bounds = vec4(middle - reach, middle + reach) / size.xyxy;
    factor = vertexFactor;
    light = vertexLight.rgb;
    dark = vertexDark.rgb;
    gl_Position = vec4((position - view.xy) * view.zw, 0.0, 1.0);
}
)";

// `Look` returns the picture's color at the current pixel. If BLURRED is defined, the color is blurred.
inline constexpr char fragmentShader[] = R"(
uniform sampler2DArray pictures;

in vec2 place;
in vec4 factor;
flat in vec3 light;
flat in vec3 dark;
flat in vec4 bounds;
flat in float page;

layout(location = 0) out vec4 color;

#ifdef BLURRED

uniform float radius; // in pixels of the screen
uniform bool behind;  // true to blur everything behind this graphic; `pictures` is then a copy of the screen

// Averages 40 samples around the pixel. They come from a mipmap, so that 40 are enough for a smooth blur.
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

// Averages the texels that the pixel covers. One loop handles all scales, because software drivers run both sides of
// every branch.
vec4 Look() {
    vec2 across = dFdx(place), up = dFdy(place), size = vec2(textureSize(pictures, 0).xy);
    vec2 acrossTexels = across * size, upTexels = up * size;
    float texels = sqrt(max(dot(acrossTexels, acrossTexels), dot(upTexels, upTexels)));
    float steps = clamp(ceil(texels - 0.25), 1.0, 6.0), part = 1.0 / steps, column = steps, left = steps * steps;
    vec2 there = place + (across + up) * (0.5 * part - 0.5);
    across *= part;
    up = up * part - across * steps;
    vec4 sum = vec4(0.0);
    do {
        sum += textureLod(pictures, vec3(clamp(there, bounds.xy, bounds.zw), page), 0.0);
        there += across;
        column -= 1.0;
        if (column < 0.5) {
            column = steps;
            there += up;
        }
        left -= 1.0;
    } while (left > 0.5);
    return sum * (part * part);
}

#endif

void main() {
    vec4 picture = Look();
    vec3 added = dark * picture.a + (light - dark) * dot(picture.rgb, vec3(0.299, 0.587, 0.114));
    color = vec4(min(picture.rgb * factor.rgb + added, picture.a), picture.a) * factor.a;
}
)";

} // namespace Platform
