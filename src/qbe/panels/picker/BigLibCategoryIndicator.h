#pragma once

#include "BigLibView.h"
#include "foundation/util/View.h"

namespace Programming {

class IBigLibCategoryIndicatorView : public Common::IView {
public:
    virtual void OnCategorySpriteChanged(const Engine::SpritePtr& sprite) = 0;
};

// Shows which category is open in the large picker.
class BigLibCategoryIndicatorManager final : public Engine::Component, public Common::IManager {
public:
    using ViewFactory = std::function<IBigLibCategoryIndicatorView*()>;

    inline static Engine::Ref<BigLibCategoryIndicatorManager> Instance;

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override { return Common::DependsOn<BigLibView>(); }

    // Replaces the default view with the app's own. The new view stays hidden until the user opens a category.
    void SetViewFactory(const ViewFactory& create);

private:
    Engine::Ref<IBigLibCategoryIndicatorView> view;
    Engine::Connection enters, exits;
};

} // namespace Programming
