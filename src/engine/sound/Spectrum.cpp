#include "Spectrum.h"

#include <cmath>
#include <complex>
#include <numbers>

namespace Engine {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

// A fast Fourier transform: calculates the spectra of the even and the odd samples, and combines them.
void Transform(const std::complex<float>* from, std::complex<float>* to, std::size_t length, std::size_t stride) {
    if (length == 1) {
        *to = *from;
        return;
    }
    std::size_t half = length / 2;
    Transform(from, to, half, 2 * stride);
    Transform(from + stride, to + half, half, 2 * stride);
    auto step = std::polar(1.0, -std::numbers::pi / double(half)), turn = std::complex(1.0);
    for (std::size_t i = 0; i < half; ++i, turn *= step) {
        auto even = to[i], odd = to[half + i] * std::complex<float>(turn);
        to[i] = even + odd;
        to[half + i] = even - odd;
    }
}

} // namespace

std::vector<float> Spectrum(std::span<const float> samples) {
    std::vector<std::complex<float>> windowed(samples.size()), transformed(samples.size());
    auto length = static_cast<float>(samples.size());
    // Fades the samples in and out (a Hann window). Otherwise waves that are cut off at the ends would add all
    // frequencies.
    for (std::size_t i = 0; i < samples.size(); ++i)
        windowed[i] = samples[i] * (0.5f - 0.5f * std::cos(Turn * static_cast<float>(i) / length));
    Transform(windowed.data(), transformed.data(), samples.size(), 1);
    std::vector<float> spectrum(samples.size() / 2);
    for (std::size_t i = 0; i < spectrum.size(); ++i)
        spectrum[i] = std::abs(transformed[i]) * 2 / length;
    return spectrum;
}

} // namespace Engine
