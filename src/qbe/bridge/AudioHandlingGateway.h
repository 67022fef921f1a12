#pragma once

#include "qbe/sound/ConfigurableAudioBank.h"

namespace Programming {

// Lets the app play the sounds that a value can stand for.
class AudioHandlingGateway {
public:
    static std::vector<int> AudioClipIds() { return ConfigurableAudioBank::Instance->GetAudioClipIds(); }
    // Everything else is silent meanwhile.
    void PlayAudioClipAtValueIndex(int id, std::function<void()> onPreviewComplete);
    // Of several previews the last one ends, without its callback.
    void InterruptPlayback();

private:
    AudioJobPtr currentAudioJob;
};

} // namespace Programming
