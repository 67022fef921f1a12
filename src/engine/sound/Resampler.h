#pragma once

#include <span>
#include <vector>

namespace Engine {

// Converts a stream of samples to another sampling rate.
class Resampler {
public:
    Resampler(int fromFrequency, int toFrequency);

    // Appends the converted samples. The last few only follow with the next call, because they depend on later samples.
    void Convert(std::span<const float> samples, std::vector<float>& converted);

private:
    // Output samples are `step / phases` input samples apart. Each of them therefore lies at one of `phases` possible
    // positions between two input samples.
    const std::size_t phases, step;
    std::size_t reach;          // number of input samples on each side that affect an output sample
    std::vector<float> weights; // for each of the `phases` positions, how much each input sample counts
    std::vector<float> window;
    std::size_t position, phase = 0;
};

} // namespace Engine
