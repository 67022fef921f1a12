#pragma once

#include "engine/core/Event.h"

#include <string_view>

namespace Ble {

// What speaks with the radio, real or simulated: text lines in both directions.
class IPlugin {
public:
    virtual ~IPlugin() = default;

    // Takes one line from the app. Answers come later.
    virtual void HandleMessageFromOrvix(std::string_view line) = 0;

    // One line for the app: raised from the main loop only, never inside a call from the app.
    Engine::Event<std::string_view> MessageReceived;
};

} // namespace Ble
