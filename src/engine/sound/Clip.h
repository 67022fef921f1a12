#pragma once

#include <atomic>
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

    struct Counter {
        inline static std::atomic<int> count = 0;
        Counter() { ++count; }
        Counter(const Counter&) : Counter() {}
        Counter& operator=(const Counter&) { return *this; }
        ~Counter() { --count; }
    } counter{};

    float Seconds() const;
};
using ClipPtr = std::shared_ptr<Clip>;

// Decodes the content of a WAV, Ogg Vorbis or MP3 file. Throws `std::runtime_error` if it is broken. Cuts off
// everything after about 8 million samples (3 minutes in one channel), because a small file can contain hours.
Clip DecodeClip(std::string_view file);

} // namespace Engine
