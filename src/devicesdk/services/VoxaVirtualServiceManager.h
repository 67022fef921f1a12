#pragma once

#include "devicesdk/IVoxaDevice.h"
#include "devicesdk/IVoxaVirtualServiceManager.h"

#include <vector>

namespace Voxa {

class VoxaVirtualServiceManager final : public IVoxaVirtualServiceManager {
public:
    // Takes over the pairs that the hub already has, and asks the hub to pair other matching motors.
    explicit VoxaVirtualServiceManager(IVoxaDevice& newDevice);

    int ActualConnectedVirtualPortForExpectedVirtualPort(int expectedVirtualPort) const override;
    void TryAddMappedVirtualPortPair(int virtualPort, std::pair<int, int> ports) override;
    void TryRemoveMappedVirtualPortPair(int virtualPort) override;

private:
    struct VirtualMapping {
        int ExpectedVirtualPort, ActualVirtualPort;
    };

    int ExpectedVirtualPortForPortPair(std::pair<int, int> ports) const;
    std::optional<std::pair<int, int>> FindNewPair(const IVoxaService& service) const;

    IVoxaDevice& device; // owns this manager
    std::vector<VirtualMapping> mappings;
    Engine::Connection services;
};

} // namespace Voxa
