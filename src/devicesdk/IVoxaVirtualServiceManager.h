#pragma once

#include <utility>

namespace Voxa {

// Pairs matching motors of a hub, so that the hub drives them as one on a virtual port. Programs expect a fixed virtual
// port for each pair, but the hub may choose another one.
class IVoxaVirtualServiceManager {
public:
    virtual ~IVoxaVirtualServiceManager() = default;

    // Returns the virtual port that the hub really uses for a pair, or -1 if the hub has not created this pair. For
    // `Hub64`, this function always returns the expected port, because this type of hub uses no other.
    virtual int ActualConnectedVirtualPortForExpectedVirtualPort(int expectedVirtualPort) const = 0;
    virtual void TryAddMappedVirtualPortPair(int virtualPort, std::pair<int, int> ports) = 0;
    virtual void TryRemoveMappedVirtualPortPair(int virtualPort) = 0;
};

} // namespace Voxa
