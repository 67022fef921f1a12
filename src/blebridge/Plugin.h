#pragma once

#include "engine/core/Event.h"

#include <string_view>

namespace Ble {

// Connects the app with a real or simulated radio. Both sides exchange text lines.
class IPlugin {
public:
    virtual ~IPlugin() = default;

    // Handles one line from the app. Answers follow later as `MessageReceived`.
    virtual void HandleMessageFromOrvix(std::string_view line) = 0;

    // Passes one line to the app. Raised only from the main loop, and never inside a call from the app.
    Engine::Event<std::string_view> MessageReceived;
};

} // namespace Ble
