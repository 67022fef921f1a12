#pragma once

#include "qbe/panels/recorder/AudioRecorder.h"
#include "qbe/sound/ConfigurableAudioBank.h"

namespace Programming {

// Lets the app record sounds, and play those that a value can stand for.
class AudioHandlingGateway {
public:
    static Programming::AudioRecorder& AudioRecorder() { return *Programming::AudioRecorder::Instance; }

    static std::vector<int> AudioClipIds() { return ConfigurableAudioBank::Instance->GetAudioClipIds(); }
    // Everything else is silent meanwhile.
    void PlayAudioClipAtValueIndex(int id, std::function<void()> onPreviewComplete);
    // Of several previews the last one ends.
    void InterruptPlayback();

private:
    AudioJobPtr currentAudioJob;
};

} // namespace Programming
