#pragma once

#include <string>
#include <vector>

namespace Kinetra::SoundBanks {

// The numbers of the sounds from which a block chooses that plays those of a bank; none for any other block.
std::vector<int> SoundsOfBlock(const std::string& blockName);

} // namespace Kinetra::SoundBanks
