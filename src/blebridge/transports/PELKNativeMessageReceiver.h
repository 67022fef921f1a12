#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <string>

namespace Ble {

// Receives the lines of the Android plugin, which sends them to the persistent object with the name of this class.
class PELKNativeMessageReceiver : public Engine::Component {
public:
    // Returns the only receiver, and creates it if there is none.
    static PELKNativeMessageReceiver& Create();

    void OnMessageReceived(const std::string& message) { MessageReceived(message); }

    Engine::Event<std::string_view> MessageReceived;
};

} // namespace Ble
