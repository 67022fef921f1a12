/*
 * Decides whether a type of hub may be used by looking it up in the optional list
 * `AllowedDeviceTypes`.
 */
#include "DeviceConnection.h"

#include "foundation/logging/Log.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.Internal.DeviceConnection");

bool DeviceConnection::IsDeviceAllowed(const Voxa::DeviceType& type) const {
    // An unset list and an empty one both refuse every type, but only the unset one is logged as
    // an error.
    if (!AllowedDeviceTypes) {
        log.Error("No allowed device filters are set. Set it with the property: "
                  "IQBEInterface.DeviceConnection.AllowedDeviceTypes");
        return false;
    }
    if (std::ranges::find(*AllowedDeviceTypes, type) != AllowedDeviceTypes->end())
        return true;
    log.Debug("Device: ", type, " isn't set as an allowed type");
    return false;
}

} // namespace Programming
