#pragma once

#include "hubsim/Motor.h"
#include "hubsim/SimulatedHub.h"

#include <memory>
#include <string>
#include <vector>

namespace HubSim {

// Lists all motors that are turning. Returns an empty text if there are none.
inline std::string TurningMotors(const std::vector<std::shared_ptr<SimulatedHub>>& hubs) {
    std::string found;
    for (auto& hub : hubs)
        for (int port = 0; port < 4; ++port)
            if (auto at = hub->Find(port))
                for (auto& motor : at->Motors())
                    if (motor->Speed() != 0)
                        found += "the motor on port " + std::to_string(port) + " of " + hub->ID() + ", ";
    return found;
}

} // namespace HubSim
