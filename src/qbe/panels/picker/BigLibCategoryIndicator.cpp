/*
 * Shows the icon of the open category in a small disc above the picker. The manager creates the
 * view and listens to two events of `BigLibView`: entering a category sets the sprite and enlarges
 * the disc, and leaving it shrinks the disc and then hides the view. The picker also reports an
 * exit when it has just opened and when it closes, so `Hide` can reach a view that is already
 * hidden.
 */
#include "BigLibCategoryIndicator.h"

#include "foundation/util/PlatformSettings.h"

namespace Programming {

using namespace Engine;

namespace {

// One above the order of the picker's canvas, which is 21.
constexpr int abovePicker = 22;

// The icon of the open category, in a circle that pops up below the back button.
class BigLibCategoryIndicatorView final : public Common::View<IBigLibCategoryIndicatorView> {
public:
    Ref<Image> iconImage;
    Ref<Object> disc;

    void OnCategorySpriteChanged(const SpritePtr& sprite) override {
        // Disables the image if the category has no picture, so that the disc stays plain.
        iconImage->SetEnabled(sprite != nullptr);
        iconImage->SetSprite(sprite);
    }
    void Show(std::function<void()> onComplete) override {
        // Activates the view before the disc starts to grow.
        ShowImmediate();
        Scale(1, 0.15f, std::move(onComplete));
    }
    void Hide(std::function<void()> onComplete) override {
        // The view is hidden only when the disc has shrunk to nothing; hiding it first would cut
        // the animation off.
        Scale(0, 0.075f, [this, onComplete = std::move(onComplete)] { View::Hide(onComplete); });
    }
    void HideImmediate() override {
        View::HideImmediate();
        // Lets the next `Show` grow the disc from nothing.
        disc->Rect().SetLocalScale(0);
    }

private:
    void Scale(float scale, float seconds, std::function<void()> onComplete) {
        auto& place = disc->Rect();
        tweener.OverSeconds(seconds).Start(
            place.LocalScale().x, scale, [&place](float newScale) { place.SetLocalScale(newScale); },
            std::move(onComplete));
    }

    Tweening::FloatTweener tweener;
};

Node BigLibCategoryIndicatorTemplate(BigLibCategoryIndicatorView& view) {
    using namespace Common::Kit;
    return {"BigLibCategoryIndicator",
            Canvas({.order = abovePicker, .reference = {1280, Common::PlatformUtil::ScreenHeight()}}),
            Node{"Disc", Anchored(Place::TopLeft, 64, 64, Common::PlatformUtil::ScreenMargin(), 110), Piece(32, Paper),
                 Node{"Icon", Sized(48, 48), Image({.keepsAspect = true}) >> view.iconImage}} >>
                view.disc};
}

} // namespace

void BigLibCategoryIndicatorManager::Initialize(const Common::ManagerBundle* managers) {
    Instance = this;
    SetViewFactory([this] { return &Instantiate(BigLibCategoryIndicatorTemplate, GetObject()); });
    auto picker = managers->GetManager<BigLibView>();
    enters = picker->OnCategoryEnter.Connect(this, [this](const SpritePtr& sprite) {
        if (!view)
            return;
        view->OnCategorySpriteChanged(sprite);
        view->Show({});
    });
    exits = picker->OnCategoryExit.Connect(this, [this] {
        if (view)
            view->Hide({});
    });
}

void BigLibCategoryIndicatorManager::TearDown() {
    // Ends the connections first, so that no picker event arrives for a view that is being
    // destroyed.
    enters.End();
    exits.End();
    if (view)
        view->Destroy();
}

void BigLibCategoryIndicatorManager::SetViewFactory(const ViewFactory& create) {
    if (view)
        view->Destroy();
    view = create();
    // Hides without an animation, so that the new view does not appear before a category is
    // opened.
    view->HideImmediate();
}

} // namespace Programming
