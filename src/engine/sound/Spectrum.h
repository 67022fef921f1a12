#pragma once

#include <span>
#include <vector>

namespace Engine {

// How loud each frequency is in the samples, whose number is a power of two. There are half as many values, from the
// deepest up to half the samples' own frequency.
std::vector<float> Spectrum(std::span<const float> samples);

} // namespace Engine
