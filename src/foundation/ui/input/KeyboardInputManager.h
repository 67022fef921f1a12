#pragma once

#include "InteractionLocker.h"
#include "KeyboardInputListener.h"

namespace Common {

// Owns the app's keyboard listener, which is paused while interaction is locked.
class KeyboardInputManager : public Engine::Component, public IManager {
public:
    KeyboardInputListener& GetListener() const { return *listener; }

    void Initialize(const ManagerBundle* managers) override;
    void TearDown() override { listener.reset(); }
    std::optional<ManagerTypes> DependencyTypes() const override { return DependsOn<InteractionLocker>(); }
    void Update() override;

private:
    std::shared_ptr<KeyboardInputListener> listener;
};

} // namespace Common
