#pragma once

#include "NativeToOrvix.h"

namespace Ble {

// Raises the events of `NativeToOrvix` for the lines from the plugin.
class NativeMessageInterpreter {
public:
    explicit NativeMessageInterpreter(NativeToOrvix& newToOrvix) : toOrvix(newToOrvix) {}

    // Raises `NativeToOrvix::Error` for an unknown type of message. Logs an error if a known one is invalid or a
    // handler throws.
    void HandleMessage(std::string_view message);

private:
    void DecodeAndInvoke(std::string_view message, std::string& buffer);

    NativeToOrvix& toOrvix;
    std::string spareBuffer;
};

} // namespace Ble
