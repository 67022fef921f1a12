#pragma once

#include "NativeToOrvix.h"

namespace Ble {

// Raises one event for each line from the plugin.
class NativeMessageInterpreter {
public:
    explicit NativeMessageInterpreter(NativeToOrvix& newToOrvix) : toOrvix(newToOrvix) {}

    // Logs an error if the line is invalid or a handler throws.
    void HandleMessage(std::string_view message);

private:
    void DecodeAndInvoke(std::string_view message, std::string& buffer);

    NativeToOrvix& toOrvix;
    std::string spareBuffer;
};

} // namespace Ble
