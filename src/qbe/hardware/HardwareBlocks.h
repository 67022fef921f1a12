#pragma once

namespace Programming {

// What the blocks do that reach for hubs, one function a family.
void AddDebugBlocks();
void AddMotorBlocks();
void AddLightBlocks();
void AddSensorBlocks();
void AddHubSoundBlocks();

inline void AddHardwareBlocks() {
    AddDebugBlocks();
    AddMotorBlocks();
    AddLightBlocks();
    AddSensorBlocks();
    AddHubSoundBlocks();
}

} // namespace Programming
