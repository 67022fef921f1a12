#pragma once

#include "connectioncenter/flow/Panels.h"

namespace Connection {

// The packaged pictures of hubs, by type.
class DeviceSpriteProvider final : public IDeviceSpriteProvider {
public:
    SpritePtr GetSprite(const Voxa::DeviceType& hub) const override;
    SpritePtr GetSprite(const Voxa::DeviceType& hub, bool isFirmwareUpdateReady) const override;
};

} // namespace Connection
