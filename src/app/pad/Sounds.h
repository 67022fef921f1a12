#pragma once

#include "qbe/snap/SnapSystemFacade.h"

namespace Kinetra {

// The pad sounds as blocks do.
inline void Play(std::string_view sound) {
    if (auto& sounds = Programming::SnapSystemConfiguration::Current().SnapSoundRepo)
        sounds->PlaySound(sound);
}

} // namespace Kinetra
