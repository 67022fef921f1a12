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
    // Until the device fails, another one takes its place, or the app ends. True when it was closed because nothing
    // played, and the next sound has begun.
    bool Play(const QAudioDevice& device);
    // Until another sound than the known ones begins, or the app ends. Meanwhile Qt hears what happens to the sound
    // server: it finds a new one only so.
    void Sleep(int known);
    void Wake();
    // Said once.
    void Miss(const QString& reason);

    std::atomic<int> begun = 0; // sounds
    bool isMissed = false;
    std::unique_ptr<QThread> thread;
};

} // namespace Platform
