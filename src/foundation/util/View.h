#pragma once

#include "engine/scene/Object.h"

#include <functional>
#include <memory>

namespace Common {

class IView {
public:
    virtual ~IView() = default;

    virtual void Show(std::function<void()> onComplete) = 0;
    virtual void Hide(std::function<void()> onComplete) = 0;
    virtual void ShowImmediate() = 0;
    virtual void HideImmediate() = 0;
    virtual void Destroy() = 0;
    virtual bool IsActive() const = 0;
};

// A view that activates its object to show it, and deactivates the object to hide it. Derived views can add animations.
// A view with more functions passes its interface as the template argument:
//
//     class GlobalBackButtonView : public View<IGlobalBackButtonView>
template <std::derived_from<IView> TInterface = IView>
class View : public Engine::Component, public TInterface {
public:
    void Show(std::function<void()> onComplete) override {
        ShowImmediate();
        if (onComplete)
            onComplete();
    }
    void Hide(std::function<void()> onComplete) override {
        HideImmediate();
        if (onComplete)
            onComplete();
    }
    void ShowImmediate() override { GetObject().SetActive(true); }
    void HideImmediate() override { GetObject().SetActive(false); }
    void Destroy() override { GetObject().Destroy(); }
    bool IsActive() const override { return GetObject().IsActive(); }
};

template <class TView>
class IViewFactory {
public:
    virtual ~IViewFactory() = default;
    virtual TView* Create() = 0;
};

// Connects a model with the view that the factory creates for it, and owns both.
template <class TView, class TModel>
class Presenter : public Engine::Trackable {
public:
    Presenter(std::shared_ptr<IViewFactory<TView>> factory, std::shared_ptr<TModel> model) : Model(std::move(model)) {
        Presenter::SetViewFactory(std::move(factory));
    }
    virtual ~Presenter() { DestroyView(); }

    // Replaces the view with a new, hidden one. The constructor does not call overrides of this function, so a derived
    // presenter must set up the first view itself.
    virtual void SetViewFactory(std::shared_ptr<IViewFactory<TView>> factory) {
        DestroyView();
        Factory = std::move(factory);
        View = Factory->Create();
        View->HideImmediate();
    }

    void Dispose() {
        DestroyView();
        Model.reset();
    }

protected:
    std::shared_ptr<IViewFactory<TView>> Factory;
    std::shared_ptr<TModel> Model;
    Engine::Ref<TView> View;

private:
    void DestroyView() {
        if (View)
            View->Destroy();
    }
};

} // namespace Common
