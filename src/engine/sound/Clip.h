#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// A sound in memory.
struct Clip {
    std::string name;
    int frequency = 0; // samples a second in each channel
    int channels = 0;
    std::vector<float> samples; // from -1 to 1, channels interleaved

    float Seconds() const;
};
using ClipPtr = std::shared_ptr<Clip>;

// The sound of a WAV, Ogg Vorbis or MP3 file, whose bytes these are. Fails with a `std::runtime_error` when it is
// broken.
Clip DecodeClip(std::string_view file);

} // namespace Engine
