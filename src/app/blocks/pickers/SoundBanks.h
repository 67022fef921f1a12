#pragma once

#include <string>
#include <vector>

namespace Kinetra::SoundBanks {

// If the block plays the sounds of a sound bank, returns the values with which it selects them. Otherwise the list is
// empty.
std::vector<int> SoundsOfBlock(const std::string& blockName);

} // namespace Kinetra::SoundBanks
