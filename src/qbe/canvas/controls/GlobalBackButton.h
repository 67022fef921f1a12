#pragma once

#include "engine/core/Event.h"
#include "foundation/ui/input/KeyboardInputManager.h"
#include "foundation/util/View.h"

namespace Programming {

class IGlobalBackButtonView : public Common::IView {
public:
    Engine::Event<> ButtonClicked;
    virtual void TriggerButtonClicked() = 0;
};

// The back button of the canvas. The Escape key has the same effect. The button is visible while there is an action to
// run:
//
//     cancelBack = GlobalBackButtonManager::Instance->PushAction([this] { Close(); });
class GlobalBackButtonManager final : public Engine::Component, public Common::IManager {
public:
    using Action = std::function<void()>;
    using ViewFactory = std::function<IGlobalBackButtonView*()>;

    inline static Engine::Ref<GlobalBackButtonManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override {
        return Common::DependsOn<Common::KeyboardInputManager>();
    }

    // Adds an action. The button runs the last one that was added, and removes it. Call the returned function to remove
    // the action without running it; that is allowed at any time.
    Action PushAction(Action onButtonClicked);
    // Replaces the default button with a button that the app creates.
    void SetViewFactory(const ViewFactory& create);

private:
    void OnButtonClicked();
    void HideWhenEmpty();

    std::vector<std::shared_ptr<Action>> stack;
    Engine::Ref<IGlobalBackButtonView> view;
    Engine::Ref<Common::KeyboardInputListener> keyboard;
};

} // namespace Programming
