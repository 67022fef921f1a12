#pragma once

#include "Clip.h"

#include <future>

namespace Engine {

// A packaged sound. It is decoded on another thread, so that the app does not stand still meanwhile.
class PackagedClip {
public:
    PackagedClip(std::string newPath, std::string file);
    ~PackagedClip();
    PackagedClip(const PackagedClip&) = delete;
    PackagedClip& operator=(const PackagedClip&) = delete;

    // Returns null until the sound is decoded. A broken file is reported, and always returns null.
    ClipPtr Get();
    bool IsDecoding() const { return decoding.valid(); }
    void Wait() const {
        if (decoding.valid())
            decoding.wait();
    }

private:
    std::string path;
    std::future<ClipPtr> decoding;
    ClipPtr clip;
};

// Returns a packaged sound, which all callers share for as long as one of them holds it. Throws `std::runtime_error` if
// there is no such file.
std::shared_ptr<PackagedClip> LoadClip(const std::string& path);

// Waits until all sounds are decoded. Only tests call this, because they run their frames without pauses and would be
// over before the sounds are decoded.
void FinishDecoding();

} // namespace Engine
