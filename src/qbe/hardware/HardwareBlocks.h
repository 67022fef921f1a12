#pragma once

namespace Programming {

// What the blocks do that reach for hubs, one function a family.
void AddDebugBlocks();
void AddMotorBlocks();
void AddLightBlocks();
void AddSensorBlocks();

} // namespace Programming
