#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <string>

namespace Ble {

// Sits on the persistent object of the same name, which is where the Android plugin sends its lines to.
class PELKNativeMessageReceiver : public Engine::Component {
public:
    // The one receiver, made when there is none.
    static PELKNativeMessageReceiver& Create();

    void OnMessageReceived(const std::string& message) { MessageReceived(message); }

    Engine::Event<std::string_view> MessageReceived;
};

} // namespace Ble
