#pragma once

#include "qbe/snap/SnapSystemFacade.h"

namespace Kinetra {

// Plays an interaction sound. The pad uses the same ones as the blocks.
inline void Play(std::string_view sound) {
    if (auto& sounds = Programming::SnapSystemConfiguration::Current().SnapSoundRepo)
        sounds->PlaySound(sound);
}

} // namespace Kinetra
