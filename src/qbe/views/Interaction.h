#pragma once

#include "foundation/util/LifespanHolder.h"

namespace Programming {

// What a person is doing on the canvas, one thing at a time: dragging blocks, choosing a value ...
class InteractionLifespan : public Common::ILifespan {
public:
    // Whether something else may take its place.
    virtual bool Interruptable() const { return false; }

    static InteractionLifespan* CurrentInteraction();
    static bool CurrentInteractionIsInterruptable() {
        return !CurrentInteraction() || CurrentInteraction()->Interruptable();
    }
    // None ends the current one.
    static void SetInteraction(std::shared_ptr<InteractionLifespan> interaction);
    // With the old and the new one.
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

// The next strip that is touched will be duplicated.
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
