#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <string>

namespace Ble {

// Receives the lines that the Android plugin sends to the app. The plugin finds the receiver by the name of its object,
// which is the name of this class. The object is not destroyed with a scene.
class PELKNativeMessageReceiver : public Engine::Component {
public:
    // Returns the only receiver, and creates it if there is none.
    static PELKNativeMessageReceiver& Create();

    void OnMessageReceived(const std::string& message) { MessageReceived(message); }

    Engine::Event<std::string_view> MessageReceived;
};

} // namespace Ble
