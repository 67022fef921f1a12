#pragma once

#include "Clip.h"

#include <future>

namespace Engine {

// A packaged sound that is decoded on another thread.
class PackagedClip {
public:
    PackagedClip(std::string newPath, std::string file);
    ~PackagedClip();
    PackagedClip(const PackagedClip&) = delete;
    PackagedClip& operator=(const PackagedClip&) = delete;

    // None until it is ready. One that is broken is reported, and never is.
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

// Shared while somebody holds it. Fails at once with a `std::runtime_error` when there is no such file.
std::shared_ptr<PackagedClip> LoadClip(const std::string& path);

// Waits for all that are on their way. For tests, whose frames take no time.
void FinishDecoding();

} // namespace Engine
