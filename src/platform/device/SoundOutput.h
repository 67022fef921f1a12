#pragma once

#include <atomic>
#include <memory>

class QThread;

namespace Platform {

// Carries what the mixer renders to the device's usual output, on a thread of its own: a slow frame is not heard. It
// begins with the first sound, and rests while nothing plays.
class SoundOutput {
public:
    SoundOutput();
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;

private:
    void Play();

    std::atomic<int> begun = 0; // sounds
    std::unique_ptr<QThread> thread;
};

} // namespace Platform
