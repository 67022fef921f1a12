/*
 * Keeps a stack of ways back and shows a button while the stack has entries. A click on the button
 * and the Escape key take the same path: both make the view raise `ButtonClicked`, and the manager
 * then runs the newest action. The first action that is pushed shows the view and starts the
 * keyboard listener; removing the last one reverses both.
 */
#include "GlobalBackButton.h"

#include "engine/core/Guard.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/ui/tweening/Tweener.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/canvas/Interactions.h"

namespace Programming {

using namespace Engine;

namespace {

constexpr float width = 128; // including the space around the button

// The button that is shown unless the app sets its own with `SetViewFactory`. It slides in from the left.
class GlobalBackButtonView final : public Common::View<IGlobalBackButtonView> {
public:
    Ref<Button> button;
    Ref<Object> panel;

    void Created() override {
        button->Clicked.Add(this, [this] { ButtonClicked(); });
    }
    void TriggerButtonClicked() override { button->Submit(); }
    void Show(std::function<void()> onComplete) override {
        ShowImmediate();
        Slide(0, std::move(onComplete));
    }
    void Hide(std::function<void()> onComplete) override {
        // Hides the view only when the slide has ended, because it would otherwise vanish before
        // it has moved.
        Slide(-width, [this, onComplete = std::move(onComplete)] { View::Hide(onComplete); });
    }

private:
    void Slide(float x, std::function<void()> onComplete) {
        auto& place = panel->Rect();
        // Starts from the present position, so a panel that is shown again while it slides out
        // turns back without a jump.
        tweener.OverSeconds(0.3f).Start(
            place.AnchoredPosition(), {x, 0}, [&place](Vector2 position) { place.SetAnchoredPosition(position); },
            std::move(onComplete));
    }

    Tweening::Vector2Tweener tweener;
};

Node GlobalBackButtonTemplate(GlobalBackButtonView& view) {
    using namespace Common::Kit;
    // The panel starts at x = -128, just outside the left edge, and `Slide(0, ...)` brings it in.
    return {"GlobalBackButton", OnScreen(Layer::BackButton),
            Node{"Panel", Anchored(Place::TopLeft, width, 104, -width, 0),
                 DiscButton("ui/icons/arrow-left.svg", 64, view.button,
                            Anchored(Place::TopLeft, 64, 64, Common::PlatformUtil::ScreenMargin(), 18), OnMat)} >>
                view.panel};
}

} // namespace

void GlobalBackButtonManager::Initialize(const Common::ManagerBundle* managers) {
    Instance = this;
    keyboard = managers->GetManager<Common::KeyboardInputManager>()->GetListener();
    keyboard->AddKeyDownJob(this,
                            [this] {
                                if (view)
                                    view->TriggerButtonClicked();
                            },
                            {Key::Escape});
    // The Escape job is registered but stays inactive until `PushAction` adds the first action.
    keyboard->StopListening(*this);
    SetViewFactory([this] { return &Instantiate(GlobalBackButtonTemplate, GetObject()); });
}

void GlobalBackButtonManager::TearDown() {
    if (view)
        view->Destroy();
    stack.clear();
}

void GlobalBackButtonManager::SetViewFactory(const ViewFactory& create) {
    if (view)
        view->Destroy();
    view = create();
    view->HideImmediate();
    if (!stack.empty())
        view->Show({});
    view->ButtonClicked.Add(this, &GlobalBackButtonManager::OnButtonClicked);
}

GlobalBackButtonManager::Action GlobalBackButtonManager::PushAction(Action onButtonClicked) {
    // The shared pointer gives each entry an identity. Function objects cannot be compared, but
    // `std::erase` below has to find exactly this entry, even if two callers push equal actions.
    auto entry = std::make_shared<Action>(std::move(onButtonClicked));
    stack.push_back(entry);
    if (stack.size() == 1) {
        keyboard->StartListening(*this);
        if (view)
            view->Show({});
    }
    // If the action has already run, nothing is erased and the call has no effect.
    return IfExists(this, [this, entry] {
        if (std::erase(stack, entry))
            HideWhenEmpty();
    });
}

void GlobalBackButtonManager::OnButtonClicked() {
    bool mayLeave = InteractionLifespan::CurrentInteractionIsInterruptable() ||
                    dynamic_cast<BigLibLifespan*>(InteractionLifespan::CurrentInteraction());
    if (stack.empty() || !mayLeave)
        return;
    // Removes the action before it runs, so that it can push a new action or call its own cancel
    // function. The stack is checked afterwards, and the button stays if the action has added
    // another one.
    auto action = stack.back();
    stack.pop_back();
    Guard("a way back", *action);
    HideWhenEmpty();
}

void GlobalBackButtonManager::HideWhenEmpty() {
    if (!stack.empty() || !view)
        return;
    keyboard->StopListening(*this);
    view->Hide({});
}

} // namespace Programming
