#pragma once

#include <atomic>
#include <memory>

class QAudioDevice;
class QString;
class QThread;

namespace Platform {

// Carries what the mixer renders to the device's usual output, on a thread of its own: a slow frame is not heard. It
// begins with the first sound, rests while nothing plays, and follows when another output is plugged in.
class SoundOutput {
public:
    SoundOutput();
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;

private:
    void Run();
    // Until the device fails, another one takes its place, or the app ends.
    void Play(const QAudioDevice& device);
    // Said once.
    void Miss(const QString& reason);

    std::atomic<int> begun = 0; // sounds
    bool isMissed = false;
    std::unique_ptr<QThread> thread;
};

} // namespace Platform
