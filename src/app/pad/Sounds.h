#pragma once

#include "qbe/snap/SnapSystemFacade.h"

namespace Kinetra {

// Plays the sound for an action of the user, such as "Grab" or "Drop". The canvas with the blocks uses the same sounds.
inline void Play(std::string_view sound) {
    if (auto& sounds = Programming::SnapSystemConfiguration::Current().SnapSoundRepo)
        sounds->PlaySound(sound);
}

} // namespace Kinetra
