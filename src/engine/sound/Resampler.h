#pragma once

#include <span>
#include <vector>

namespace Engine {

// Brings a stream of samples to another frequency.
class Resampler {
public:
    Resampler(int fromFrequency, int toFrequency);

    // Appends what can be told already: of the last samples it takes a few to be known.
    void Convert(std::span<const float> samples, std::vector<float>& converted);

private:
    const std::size_t phases, step; // between two samples lie so many places; the next one to tell is so many further
    std::size_t reach;              // how many samples on each side count
    std::vector<float> weights;     // of all that count, for each place
    std::vector<float> window;
    std::size_t position, phase = 0;
};

} // namespace Engine
