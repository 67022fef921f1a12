/*
 * Finds the receiver below the world's persistent object or adds it there, so that repeated calls
 * return the same one.
 */
#include "PELKNativeMessageReceiver.h"

#include "engine/scene/World.h"

namespace Ble {

PELKNativeMessageReceiver& PELKNativeMessageReceiver::Create() {
    auto& persistent = Engine::World::Current().Persistent();
    if (auto existing = persistent.FindInChildren<PELKNativeMessageReceiver>())
        return *existing;
    return persistent.AddChild("PELKNativeMessageReceiver").Add<PELKNativeMessageReceiver>();
}

} // namespace Ble
