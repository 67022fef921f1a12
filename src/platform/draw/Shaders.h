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

void main() {
    vec4 texels = texelFetch(places, ivec2(int(slot & 255u), int(slot >> 8)), 0);
    vec2 size = vec2(textureSize(pictures, 0).xy);
    page = floor((texels.y + 0.5 * texels.w) / size.y);
    texels.y -= page * size.y;
    place = (texels.xy + corner * texels.zw) / size;
    vec2 opposite = texels.xy + texels.zw;
    bounds = vec4(min(texels.xy, opposite) + 0.5, max(texels.xy, opposite) - 0.5) / size.xyxy;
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

layout(location = 0) out vec4 color;

vec4 At(vec2 there) {
    return textureLod(pictures, vec3(clamp(there, bounds.xy, bounds.zw), page), 0.0);
}

// A pixel that covers many texels is their mean.
vec4 Covered() {
    vec2 across = dFdx(place), up = dFdy(place), size = vec2(textureSize(pictures, 0).xy);
    float steps = clamp(ceil(max(length(across * size), length(up * size)) - 0.25), 1.0, 6.0);
    vec4 sum = vec4(0.0);
    for (float i = 0.5; i < steps * steps; i += 1.0) {
        float row = floor(i / steps);
        vec2 part = vec2(i - row * steps, row + 0.5) / steps - 0.5;
        sum += At(place + across * part.x + up * part.y);
    }
    return sum / (steps * steps);
}

void main() {
    vec4 picture = Covered();
    float bright = dot(picture.rgb, vec3(0.299, 0.587, 0.114)) / max(picture.a, 0.001);
    vec3 added = mix(dark, light, bright) * picture.a;
    color = vec4(min(picture.rgb * factor.rgb + added, picture.a), picture.a) * factor.a;
}
)";

} // namespace Platform
