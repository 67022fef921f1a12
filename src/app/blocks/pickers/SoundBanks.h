#pragma once

#include <string>
#include <vector>

namespace Kinetra::SoundBanks {

// Returns the numbers of the sounds that the block can play. The first sound always has the number 1. The list is empty
// if the block has no sound bank.
std::vector<int> SoundsOfBlock(const std::string& blockName);

} // namespace Kinetra::SoundBanks
