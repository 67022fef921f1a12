#include "KeyboardInputManager.h"

namespace Common {

void KeyboardInputManager::Initialize(const ManagerBundle*) {
    listener = std::make_shared<KeyboardInputListener>();
    InteractionLocker::Instance->InteractionStatusChanged.Add(listener.get(),
                                                              &KeyboardInputListener::OnListeningStatusChanged);
}

void KeyboardInputManager::Update() {
    // A job may tear down this manager, so the listener must be kept alive.
    if (auto current = listener)
        current->CheckKeys();
}

} // namespace Common
