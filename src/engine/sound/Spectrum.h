#pragma once

#include <span>
#include <vector>

namespace Engine {

// Returns how loud each frequency is in the samples, whose number must be a power of two. The result has half as many
// values, from frequency 0 up to half the sampling rate.
std::vector<float> Spectrum(std::span<const float> samples);

} // namespace Engine
