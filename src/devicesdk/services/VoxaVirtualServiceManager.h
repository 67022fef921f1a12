#pragma once

#include "devicesdk/IVoxaDevice.h"
#include "devicesdk/IVoxaVirtualServiceManager.h"

#include <vector>

namespace Voxa {

class VoxaVirtualServiceManager final : public IVoxaVirtualServiceManager {
public:
    // Knows from the start the pairs and the motors that the hub has already.
    explicit VoxaVirtualServiceManager(IVoxaDevice& newDevice);

    int ActualConnectedVirtualPortForExpectedVirtualPort(int expectedVirtualPort) const override;
    void TryAddMappedVirtualPortPair(int virtualPort, std::pair<int, int> ports) override;
    void TryRemoveMappedVirtualPortPair(int virtualPort) override;
};

} // namespace Voxa
