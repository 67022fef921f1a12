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

// Its object is active while it is shown. Derived views may animate that. One with more to offer names its interface:
// `class BackButtonView : public View<IBackButtonView>`.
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

// Stands between a model and whatever view the factory makes for it; it owns both.
template <class TView, class TModel>
class Presenter : public Engine::Trackable {
public:
    Presenter(std::shared_ptr<IViewFactory<TView>> factory, std::shared_ptr<TModel> model) : Model(std::move(model)) {
        Presenter::SetViewFactory(std::move(factory));
    }
    virtual ~Presenter() { DestroyView(); }

    // Replaces the view by a new, hidden one. A derived presenter that extends this looks after the first view itself.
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
