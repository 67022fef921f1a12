#include "VoxaVirtualServiceManager.h"

namespace Voxa {

VoxaVirtualServiceManager::VoxaVirtualServiceManager(IVoxaDevice&) {}
int VoxaVirtualServiceManager::ActualConnectedVirtualPortForExpectedVirtualPort(int) const {
    return -1;
}
void VoxaVirtualServiceManager::TryAddMappedVirtualPortPair(int, std::pair<int, int>) {}
void VoxaVirtualServiceManager::TryRemoveMappedVirtualPortPair(int) {}

} // namespace Voxa
