#pragma once

#include "foundation/ui/tweening/Tweener.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/views/inputs/ArgumentHandle.h"

// Plainer pickers, for an app that shows the program without the agents of its screens. Not to be used beside
// `AdornerControl`: both answer each tap on a value.
namespace Kinetra::SimpleAdorners {

// A picker on a shelf that slides in from the right edge of the screen.
class IAdorner : public Engine::Component {
public:
    Engine::Event<const Programming::Value&> OnValueChanged;
    Engine::Event<> OnAdornerClosed; // by the user

    virtual void SetCurrentValue(const Programming::Value& value) = 0;
    // It goes once it has slid out.
    void HideAdorner();

    void Created() override;

private:
    void Slide(float from, float to, std::function<void()> onComplete);

    Tweening::FloatTweener tweener;
};

// A picker for what the value means, or else for its type; none for texts.
IAdorner* CreateAdorner(Programming::QBEBridge& programs, const Programming::IArgumentHandle& handle,
                        Engine::Object& parent);

// Once bound to the block programs, it answers each tap on a value with a picker, and stores at once what is chosen.
class SimpleAdornerController final : public Engine::Component {
public:
    // Made on first use, with a canvas of its own.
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
