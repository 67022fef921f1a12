/*
 * Declares the events for the kinds of line that the plugin sends. Arguments are passed by
 * reference or as views, so a handler must copy what has to last longer than its call.
 */
#pragma once

#include "blebridge/EventArgs.h"
#include "engine/core/Event.h"
#include "foundation/logging/Log.h"

namespace Ble {

// The events of the plugin. `NativeMessageInterpreter` raises them.
struct NativeToOrvix {
    // Also raised for a line whose name is unknown; its text then quotes the line.
    Engine::Event<const ErrorEventArgs&> Error;
    Engine::Event<std::string_view, Logger::LogLevel> Log;
    Engine::Event<const AdapterScanStateChangedEventArgs&> AdapterScanStateChanged;
    Engine::Event<const DeviceDisappearedEventArgs&> DeviceDisappeared;
    Engine::Event<const DeviceStateChangedEventArgs&> DeviceStateChanged;
    Engine::Event<const DeviceConnectionStateChangedEventArgs&> DeviceConnectionStateChanged;
    // Shares its argument type with `PacketTransmitted`, but its line supplies the packet without
    // the number.
    Engine::Event<const PacketTransmittedEventArgs&> PacketSent;
    Engine::Event<const PacketReceivedEventArgs&> PacketReceived;
    Engine::Event<const PacketTransmittedEventArgs&> PacketTransmitted;
    Engine::Event<const PacketDroppedEventArgs&> PacketDropped;
    Engine::Event<const WriteMTUSizeEventArgs&> WriteMTUSize;
    Engine::Event<const MtuSizeChangedEventArgs&> MTUSizeChanged;
};

} // namespace Ble
