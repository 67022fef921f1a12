#pragma once

#include "engine/sound/Microphone.h"

#include <condition_variable>
#include <memory>
#include <mutex>

class QAudioDevice;
class QString;
class QThread;

namespace Platform {

// Reads the device's usual microphone on a thread of its own: a slow frame loses nothing. It follows when another one
// is plugged in.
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
    // Until nobody listens any more, the device fails, or another one takes its place.
    void Listen(const QAudioDevice& device);
    // Said once.
    void Miss(const QString& reason);
    // False when the app ends.
    bool WaitUntilWanted();
    int WantedFrequency();

    std::unique_ptr<QThread> thread;
    bool isMissed = false;

    std::mutex mutex; // for all that follows
    std::condition_variable changed;
    int wantedFrequency = 0; // none while nobody listens
    bool isPresent = true, hasEnded = false;
    std::vector<float> heard;
};

} // namespace Platform
