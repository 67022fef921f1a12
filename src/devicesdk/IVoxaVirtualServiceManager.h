#pragma once

#include <utility>

namespace Voxa {

// Knows which of a hub's ports are driven as one. Programs expect a fixed port for each pair; the hub picks another.
// It goes on pairing matching motors until it is destroyed.
class IVoxaVirtualServiceManager {
public:
    virtual ~IVoxaVirtualServiceManager() = default;

    // -1 for a pair that the hub has not joined.
    virtual int ActualConnectedVirtualPortForExpectedVirtualPort(int expectedVirtualPort) const = 0;
    virtual void TryAddMappedVirtualPortPair(int virtualPort, std::pair<int, int> ports) = 0;
    virtual void TryRemoveMappedVirtualPortPair(int virtualPort) = 0;
};

} // namespace Voxa
