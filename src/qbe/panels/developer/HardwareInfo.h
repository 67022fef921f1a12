#pragma once

#include "devicesdk/protocol/HubRecords.h"
#include "engine/ui/Text.h"

namespace Programming {

// A line with the name and value of a hub's property.
class HardwareInfo final : public Engine::Component {
public:
    Engine::Ref<Engine::Text> DescriptionText, InfoText;

    void Setup(const std::string& description, const std::string& infoText);

    // Replaces the lines in the container with the properties of the hub, or with a message if there is no hub.
    static void Fill(Engine::Object& container, const Voxa::VoxaDeviceInfo* deviceInfo);
};

} // namespace Programming
