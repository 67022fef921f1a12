#pragma once

#include "devicesdk/protocol/HubRecords.h"
#include "engine/ui/Text.h"

namespace Programming {

// A line about a hub: what it tells, and its answer.
class HardwareInfo final : public Engine::Component {
public:
    Engine::Ref<Engine::Text> DescriptionText, InfoText;

    void Setup(const std::string& description, const std::string& infoText);

    // Lines for all that the hub told, or one that there is none, in place of those that are there.
    static void Fill(Engine::Object& container, const Voxa::VoxaDeviceInfo* deviceInfo);
};

} // namespace Programming
