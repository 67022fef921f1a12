/*
 * Gives animations of the same kind a common length. All values lie well above 0.001, below which
 * a `PropertyTween` would skip the animation and set its end value at once.
 */
#pragma once

// The durations of animations, in seconds.
namespace Tweening::Durations {

// Fading in is quicker than fading out, unlike the pairs below, where the closing or collapsing
// half is the shorter one.
inline constexpr float SIMPLE_FADE_IN = 0.2f;
inline constexpr float SIMPLE_FADE_OUT = 0.25f;
inline constexpr float SIMPLE_CONTROL = 0.1f;
inline constexpr float SIMPLE_DIALOG_IN = 0.15f;
inline constexpr float SIMPLE_DIALOG_OUT = 0.075f;
inline constexpr float COMPLEX_SHAPE_CHANGE = 0.2f;
inline constexpr float COMPLEX_DETAILED = 0.5f;
inline constexpr float DRAWER_OPEN = 0.25f;
inline constexpr float DRAWER_CLOSE = 0.2f;
inline constexpr float CARD_EXPAND = 0.3f;
inline constexpr float CARD_COLLAPSE = 0.25f;
inline constexpr float AREA_SMALL = 0.1f;
inline constexpr float AREA_MEDIUM_EXPAND = 0.25f;
inline constexpr float AREA_MEDIUM_COLLAPSE = 0.2f;
inline constexpr float AREA_LARGE_EXPAND = 0.3f;
inline constexpr float AREA_LARGE_COLLAPSE = 0.25f;

} // namespace Tweening::Durations
