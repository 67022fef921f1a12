#pragma once

#include "engine/sound/Microphone.h"

#include <condition_variable>
#include <memory>
#include <mutex>

class QAudioDevice;
class QString;
class QThread;

namespace Platform {

// Records from the default microphone on a thread of its own, so that a slow frame loses no samples. Switches over when
// another microphone becomes the default.
class SoundInput : public Engine::Microphone {
public:
    SoundInput();
    ~SoundInput();
    SoundInput(const SoundInput&) = delete;

    bool IsPresent() override;
    void Start(int frequency) override;
    void Stop() override;
    std::vector<float> Take() override;

private:
    void Run();
    // Records until `Stop`, an error, or a change of the frequency or the default microphone.
    void Listen(const QAudioDevice& device);
    // Logs why there is no microphone, but only the first time.
    void Miss(const QString& reason);
    // Waits until a recording is wanted, and then returns true. Returns false when the app ends.
    bool WaitUntilWanted();
    int WantedFrequency();

    std::unique_ptr<QThread> thread;
    bool isMissed = false;

    std::mutex mutex; // guards all members below
    std::condition_variable changed;
    int wantedFrequency = 0; // 0 while nobody listens
    bool isPresent = true, hasEnded = false;
    std::vector<float> heard;
};

} // namespace Platform
