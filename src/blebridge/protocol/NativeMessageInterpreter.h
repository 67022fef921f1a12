#pragma once

#include "NativeToOrvix.h"

namespace Ble {

// Turns each line from the plugin into one event.
class NativeMessageInterpreter {
public:
    explicit NativeMessageInterpreter(NativeToOrvix& newToOrvix) : toOrvix(newToOrvix) {}

    // A line that cannot be read, or a handler that fails, ends in the log.
    void HandleMessage(std::string_view message);

private:
    void DecodeAndInvoke(std::string_view message, std::string& buffer);

    NativeToOrvix& toOrvix;
    std::string spareBuffer;
};

} // namespace Ble
