/*
 * Keeps track of one blocker at a time and destroys it before creating the next.
 */
#include "InputBlockerManager.h"

namespace Common {

void InputBlockerManager::CreateInputBlocker(Engine::Object& toBlockFor, std::function<void()> closeCallback,
                                             bool setAsFirst, bool attachToRoot) {
    RemoveInputBlocker();
    activeInputBlocker = InputBlocker::Create(toBlockFor, std::move(closeCallback), attachToRoot);
    // Create has already made the blocker the first sibling, so only the opposite case needs a
    // move.
    if (!setAsFirst)
        activeInputBlocker->GetObject().SetAsLastSibling();
}

void InputBlockerManager::RemoveInputBlocker() {
    if (activeInputBlocker)
        activeInputBlocker->GetObject().Destroy();
}

} // namespace Common
