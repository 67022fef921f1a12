#pragma once

#include "foundation/ui/tweening/Tweener.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/views/inputs/ArgumentHandle.h"

// Simpler pickers that work without agents. No screen uses them. They must not be used together with `AdornerControl`,
// because both open a picker when a value is tapped.
namespace Kinetra::SimpleAdorners {

// A picker on a shelf that slides in from the right edge of the screen.
class IAdorner : public Engine::Component {
public:
    Engine::Event<const Programming::Value&> OnValueChanged;
    Engine::Event<> OnAdornerClosed; // raised when the user closes the picker

    virtual void SetCurrentValue(const Programming::Value& value) = 0;
    // Slides the picker out, then destroys it.
    void HideAdorner();

    void Created() override;

private:
    void Slide(float from, float to, std::function<void()> onComplete);

    Tweening::FloatTweener tweener;
};

// Creates the picker that suits the flavour and the type of the value. Returns null if no picker does, for example for
// texts.
IAdorner* CreateAdorner(Programming::QBEBridge& programs, const Programming::IArgumentHandle& handle,
                        Engine::Object& parent);

// Opens a picker when a value is tapped, and stores each choice immediately. Call `BindToQbe` first.
class SimpleAdornerController final : public Engine::Component {
public:
    // Returns the only controller, and creates it on first use.
    static SimpleAdornerController& Instance();

    void BindToQbe(Programming::QBEBridge& programs);
    void UnbindFromQbe();
    void HideCurrentAdorner();

    void Destroyed() override { UnbindFromQbe(); }

private:
    void ShowAdorner(Programming::IArgumentHandle& handle);

    Engine::Ref<IAdorner> currentAdorner;
    Engine::Ref<Programming::QBEBridge> qbeBridge;
    std::vector<Engine::Connection> edits;
};

} // namespace Kinetra::SimpleAdorners
