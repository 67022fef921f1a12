#pragma once

#include "foundation/util/LifespanHolder.h"

namespace Programming {

// Something that the user is doing on the canvas, such as dragging blocks or choosing a value. There is only one
// interaction at a time.
class InteractionLifespan : public Common::ILifespan {
public:
    // Whether other code may end this interaction, for example to begin another one.
    virtual bool Interruptable() const { return false; }

    static InteractionLifespan* CurrentInteraction();
    static bool CurrentInteractionIsInterruptable() {
        return !CurrentInteraction() || CurrentInteraction()->Interruptable();
    }
    // Ends the current interaction and begins the new one. Null only ends the current one.
    static void SetInteraction(std::shared_ptr<InteractionLifespan> interaction);
    // Raised when the current interaction changes. The arguments are the old and the new interaction. Each can be null.
    static Engine::Event<InteractionLifespan*, InteractionLifespan*>& OnLifespanChanged();
};

inline Common::LifespanHolder<InteractionLifespan>& CurrentInteractionHolder() {
    static Common::LifespanHolder<InteractionLifespan> holder;
    return holder;
}
inline InteractionLifespan* InteractionLifespan::CurrentInteraction() {
    return CurrentInteractionHolder().Current().get();
}
inline void InteractionLifespan::SetInteraction(std::shared_ptr<InteractionLifespan> interaction) {
    CurrentInteractionHolder().Set(std::move(interaction));
}
inline Engine::Event<InteractionLifespan*, InteractionLifespan*>& InteractionLifespan::OnLifespanChanged() {
    return CurrentInteractionHolder().OnLifespanChanged;
}

// While this interaction lasts, the next strip that the user touches is copied.
class DuplicationInteraction final : public InteractionLifespan {
public:
    DuplicationInteraction(std::function<void()> entered, std::function<void()> exited)
        : onEntered(std::move(entered)), onExited(std::move(exited)) {}

    bool Interruptable() const override { return true; }
    void BeginLifespan() override {
        if (onEntered)
            onEntered();
    }
    void EndLifespan() override {
        if (onExited)
            onExited();
    }

private:
    std::function<void()> onEntered, onExited;
};

} // namespace Programming
