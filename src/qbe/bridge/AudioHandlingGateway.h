#pragma once

#include "qbe/panels/recorder/AudioRecorder.h"
#include "qbe/sound/ConfigurableAudioBank.h"

namespace Programming {

// Gives the app access to the sound recorder, and plays built-in sounds as a preview while the user chooses one for a
// block.
class AudioHandlingGateway {
public:
    static Programming::AudioRecorder& AudioRecorder() { return *Programming::AudioRecorder::Instance; }

    static std::vector<int> AudioClipIds() { return ConfigurableAudioBank::Instance->GetAudioClipIds(); }
    // Plays the built-in sound with this ID. Other sounds are muted until it ends.
    void PlayAudioClipAtValueIndex(int id, std::function<void()> onPreviewComplete);
    // Stops the preview that was started last. Earlier previews continue.
    void InterruptPlayback();

private:
    AudioJobPtr currentAudioJob;
};

} // namespace Programming
