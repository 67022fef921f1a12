#pragma once

#include "engine/core/Event.h"
#include "foundation/ui/input/KeyboardInputManager.h"
#include "foundation/util/View.h"

namespace Programming {

class IGlobalBackButtonView : public Common::IView {
public:
    Engine::Event<> ButtonClicked;
    // As a press does.
    virtual void TriggerButtonClicked() = 0;
};

// The canvas's own way back, by a button or by the key for it. It is there while there is something to leave:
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

    // The button runs the last action, once. What is answered takes it back, at any time.
    Action PushAction(Action onButtonClicked);
    // The app may have a button of its own.
    void SetViewFactory(const ViewFactory& create);

private:
    void OnButtonClicked();
    void HideWhenEmpty();

    std::vector<std::shared_ptr<Action>> stack;
    Engine::Ref<IGlobalBackButtonView> view;
    Engine::Ref<Common::KeyboardInputListener> keyboard;
};

} // namespace Programming
