#pragma once

namespace Programming {

// Register the blocks that use hubs, with one function for each family.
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
