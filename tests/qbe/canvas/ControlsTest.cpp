/*
 * Tests three controls around the canvas: the back button with its stack of actions, the canvases
 * that are shown while a project is open, and the spinner of a long press. A test adds the manager
 * under test to a new object, calls Initialize by hand and then lets frames pass, since slides,
 * delays and fills only advance with them. The back button tests also share the current
 * interaction, which is static and decides whether a key press may run an action.
 */
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/controls/Button.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/canvas/CanvasScene.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/canvas/controls/GlobalBackButton.h"
#include "qbe/canvas/controls/RenderManager.h"
#include "qbe/canvas/controls/SpinnerManager.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/engine/Stage.h"

using namespace Programming;
using namespace Engine;

namespace {

class BackButtonTest : public Stage {
protected:
    PackagedPictures pictures;
    Keyboard keys{loop};
    Common::InteractionLocker& locker = NewObject().Add<Common::InteractionLocker>();
    Common::KeyboardInputManager& keyboard = NewObject().Add<Common::KeyboardInputManager>();
    GlobalBackButtonManager& back = NewObject().Add<GlobalBackButtonManager>();
    std::string heard;

    void SetUp() override {
        locker.Initialize(nullptr);
        keyboard.Initialize(nullptr);
        // The bundle is a local variable, so the pointer to it is only valid until SetUp returns.
        // The keyboard manager in it is initialized before `back` receives it.
        Common::ManagerBundle managers({{typeid(Common::KeyboardInputManager), keyboard}});
        back.Initialize(&managers);
    }
    void TearDown() override {
        // The current interaction is static, so one that a test has set would still be there in
        // the next test.
        InteractionLifespan::SetInteraction(nullptr);
        Stage::TearDown();
    }

    // Returns the function that takes the action back. An action that runs appends its letter, so
    // `heard` shows which actions ran and in which order.
    auto Push(char name) {
        return back.PushAction([this, name] { heard += name; });
    }
    // Presses and releases the key in separate frames, so that a second call is a new press and
    // not a key that is still held.
    void PressKey() {
        DeviceInput::Current().KeyChanged(Key::Escape, true);
        Frame();
        DeviceInput::Current().KeyChanged(Key::Escape, false);
        Frame();
    }
    // Searches again on each call and returns null once the default button is gone. IsShown and
    // Place don't check for that, so they need the default button.
    Object* Shown() { return back.GetObject().FindChild("GlobalBackButton"); }
    bool IsShown() { return Shown()->IsActive(); }
    float Place() { return Shown()->FindChild("Panel")->Rect().AnchoredPosition().x; }
};

TEST_F(BackButtonTest, TheLastActionIsTheFirstToRun) {
    PressKey();
    EXPECT_FALSE(IsShown());
    Push('a');
    Push('b');
    EXPECT_TRUE(IsShown());
    // The button slides in: right after the push it is still more than 50 units to the left of its
    // place, and after 20 frames it has arrived at 0.
    EXPECT_LT(Place(), -50);
    Frames(20);
    EXPECT_EQ(Place(), 0);
    PressKey();
    EXPECT_EQ(heard, "b");
    // The button on the screen takes from the same stack as the key. The key ran "b", so "a" is
    // left for the button.
    Shown()->FindInChildren<Button>()->Submit();
    EXPECT_EQ(heard, "ba");
    PressKey();
    EXPECT_EQ(heard, "ba");
    // The stack is empty now, but the button stays active until it has slid out.
    EXPECT_TRUE(IsShown());
    Frames(20);
    EXPECT_FALSE(IsShown());
}

TEST_F(BackButtonTest, ActionsAreTakenBackInAnyOrder) {
    auto cancelA = Push('a'), cancelB = Push('b');
    cancelA();
    // A second call must do nothing. If it took away whatever is on top, "b" would be lost and the
    // button would leave.
    cancelA();
    Frames(20);
    EXPECT_TRUE(IsShown());
    cancelB();
    Frames(5);
    // If a new action is added while the back button is leaving the screen, the button must come back.
    Push('c');
    Frames(20);
    EXPECT_TRUE(IsShown());
    EXPECT_EQ(Place(), 0);
    PressKey();
    EXPECT_EQ(heard, "c");
}

TEST_F(BackButtonTest, WhatMustNotBeInterruptedKeepsItsActions) {
    Push('a');
    Push('b');
    InteractionLifespan::SetInteraction(std::make_shared<BlockViewInstantiation>());
    PressKey();
    EXPECT_EQ(heard, "b");
    // The zoom holds the action back but does not discard it: "a" still runs as soon as another
    // interaction has replaced the zoom.
    InteractionLifespan::SetInteraction(std::make_shared<ZoomInteraction>(Vector2(), Vector2()));
    PressKey();
    EXPECT_EQ(heard, "b");
    InteractionLifespan::SetInteraction(std::make_shared<BigLibLifespan>());
    PressKey();
    EXPECT_EQ(heard, "ba");
}

TEST_F(BackButtonTest, TheAppsOwnButtonTakesItsPlace) {
    struct OwnButton final : Common::View<IGlobalBackButtonView> {
        void TriggerButtonClicked() override { ButtonClicked(); }
    };
    Push('a');
    auto& own = NewObject("own").Add<OwnButton>();
    // "a" was pushed before the factory was set, so the new view must take over the waiting action
    // and be active at once.
    back.SetViewFactory([&] { return &own; });
    EXPECT_TRUE(own.IsActive());
    PressKey();
    EXPECT_EQ(heard, "a");
    EXPECT_FALSE(own.IsActive());
    EXPECT_EQ(Shown(), nullptr);
}

class ControlsTest : public Stage {
protected:
    PackagedPictures pictures;
};

TEST_F(ControlsTest, CanvasesAreShownWhileAProjectIsOpen) {
    auto add = [this](const char* name, int layer) -> Canvas& {
        auto& object = NewObject(name);
        object.SetLayer(layer);
        return object.Add<Canvas>();
    };
    // Only `blocks` may be hidden. `panel` is on another layer, and `picker` must stay although it
    // shares the layer of `blocks`.
    auto &blocks = add("ProgrammingCanvas", LayerManager::RenderLayer), &panel = add("Panel", 0),
         &picker = add("BigLibCanvas", LayerManager::RenderLayer);
    auto& manager = NewObject().Add<RenderManager>();
    manager.Initialize(nullptr);
    EXPECT_TRUE(blocks.IsEnabled());
    Frame();
    EXPECT_FALSE(blocks.IsEnabled());
    EXPECT_TRUE(panel.IsEnabled() && picker.IsEnabled());
    manager.ToggleCanvases(true);
    EXPECT_TRUE(blocks.IsEnabled());
    // The canvases are hidden one frame after a project closes. If the next project opens before that, they must stay.
    manager.ToggleCanvases(false);
    manager.ToggleCanvases(true);
    Frames(3);
    EXPECT_TRUE(blocks.IsEnabled());
}

TEST_F(ControlsTest, ALongPressFillsTheSpinnerAfterAMoment) {
    Common::PlatformUtil::PlatformSettings = std::make_shared<Common::PlatformSettings>();
    auto& manager = NewObject().Add<SpinnerManager>();
    manager.Initialize(nullptr);
    manager.ShowSpinner({200, 100}, 9);
    // The second call replaces the first, so there is one spinner, at x = 300 and with 2.2 seconds
    // instead of 9.
    manager.ShowSpinner({300, 100}, 2.2f);
    ASSERT_EQ(manager.GetObject().ChildCount(), 1);
    auto& spinner = manager.GetObject().Child(0);
    EXPECT_FLOAT_EQ(spinner.Rect().WorldPosition().x, 300);
    auto& fill = spinner.FindChild("Fill")->Get<Image>();
    Frame(0.1);
    EXPECT_FALSE(spinner.FindChild("Background")->IsActive());
    Frame(0.1);
    EXPECT_TRUE(spinner.FindChild("Background")->IsActive());
    // The fill starts when the background appears, after 0.2 seconds. Another 0.5 seconds of the
    // remaining 2.2 - 0.2 = 2 make 0.25.
    Frame(0.5);
    EXPECT_NEAR(fill.FillAmount(), 0.25, 0.01);
    manager.HideSpinner();
    EXPECT_EQ(manager.GetObject().ChildCount(), 0);
    // Hiding without a spinner must be harmless.
    manager.HideSpinner();
}

} // namespace
