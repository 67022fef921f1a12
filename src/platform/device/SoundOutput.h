#pragma once

#include <memory>

class QThread;

namespace Platform {

// Carries what the mixer renders to the device's usual output, on a thread of its own: a slow frame is not heard. It
// begins with the first sound.
class SoundOutput {
public:
    SoundOutput();
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;

private:
    std::unique_ptr<QThread> thread;
};

} // namespace Platform
