#pragma once

#include <atomic>
#include <memory>

class QAudioDevice;
class QString;
class QThread;

namespace Platform {

// Plays what `Engine::Mixer` renders on the default output device, and switches over when another one becomes the
// default. It has a thread of its own, so that a slow frame does not interrupt the sound. The thread starts with the
// first sound and sleeps during long silences.
class SoundOutput {
public:
    SoundOutput();
    ~SoundOutput();
    SoundOutput(const SoundOutput&) = delete;

private:
    void Run();
    // Plays sounds on the device. Returns false when the device fails, another one becomes the default, or the app
    // ends. After a long silence, closes the device, sleeps until the next sound, and returns true. `Run` then opens
    // the device again.
    bool Play(const QAudioDevice& device);
    // Sleeps until `begun` differs from `known`, for example because a new sound has begun or the app ends. Qt's events
    // are still processed, otherwise Qt would not find a restarted sound server.
    void Sleep(int known);
    void Wake();
    // Logs why there is no sound, but only the first time.
    void Miss(const QString& reason);

    std::atomic<int> begun = 0; // `Sleep` ends when this number changes, for example with a new sound
    bool isMissed = false;
    std::unique_ptr<QThread> thread;
};

} // namespace Platform
