/*
 * Runs the tween functions on real scene objects and advances the clock by hand. `SetUp` takes one
 * frame first, so that the next `Frame(0.05)` is exactly half of a tween of 0.1 seconds.
 * `completions` counts the callbacks, which tells a tween that finished from one that was replaced
 * or lost its target.
 */
#include "foundation/ui/tweening/TweenerExtensions.h"
#include "tests/engine/Stage.h"

using namespace Tweening;
using Center = ConnectionCenter::TweenerExtensions;

namespace {

struct AudioSource : Engine::Component {
    float volume = 1;
    float Volume() const { return volume; }
    void SetVolume(float newVolume) { volume = newVolume; }
};

class TweenerExtensionsTest : public Stage {
protected:
    Engine::Object& object = NewObject();
    Engine::Image& image = object.Add<Engine::Image>();
    int completions = 0;

    Completion Complete() {
        return [this] { ++completions; };
    }
    // `TweenWait` creates the objects that update tweeners, one for the app and one for the connection center. Tweeners
    // do not advance in the first frame after that, so this frame runs before each test.
    void SetUp() override {
        TweenerExtensions::TweenWait(0, {});
        Center::TweenWait(0, {});
        Frame();
    }
};

TEST_F(TweenerExtensionsTest, MovesAPropertyFromWhereItIs) {
    auto& rectangle = object.Rect();
    rectangle.SetAnchoredPosition({10, 20});
    // No start value is given, so the tween begins at the current position. Half way from {10, 20}
    // to {20, 40} is {15, 30}.
    TweenerExtensions::TweenAnchoredPosition(object, {20, 40}, 0.1f, Complete(), Easings::Linear());
    TweenerExtensions::TweenLocalScale(object, {0, 0, 0}, {2, 2, 2}, 0.1f, Complete(), Easings::Linear());
    Center::TweenFillAmount(image, 0, 0.1f, Complete(), Easings::Linear());
    Frame(0.05);
    EXPECT_EQ(rectangle.AnchoredPosition(), (Engine::Vector2{15, 30}));
    EXPECT_EQ(rectangle.LocalScale(), Engine::Vector3(1, 1, 1));
    EXPECT_FLOAT_EQ(image.FillAmount(), 0.5f);
    Frame(0.05);
    EXPECT_EQ(rectangle.AnchoredPosition(), (Engine::Vector2{20, 40}));
    EXPECT_EQ(completions, 3);
}

TEST_F(TweenerExtensionsTest, NextToNoDurationIsDoneInsideTheCall) {
    // Durations of -1, -0.0005 and 0 all set the end value and call the completion before the
    // function returns, without a frame.
    TweenerExtensions::TweenColor(image, {0, 0, 0, 0.5f}, -1, Complete());
    TweenerExtensions::TweenLocalScale(object, {3, 3, 3}, -0.0005f, Complete());
    TweenerExtensions::TweenFade(image, 0, 0, ActiveState::FollowAlpha, Complete());
    EXPECT_EQ(image.GetColor(), (Engine::Color{0, 0, 0, 0}));
    EXPECT_EQ(object.Rect().LocalScale(), Engine::Vector3(3, 3, 3));
    // The immediate fade ends at alpha 0 but leaves the object active, unlike the fade over time
    // in the next test.
    EXPECT_TRUE(object.IsActive());
    EXPECT_EQ(completions, 3);
}

TEST_F(TweenerExtensionsTest, AFadeSwitchesTheObjectWithItsAlpha) {
    image.SetColor({0.1f, 0.2f, 0.3f, 1});
    TweenerExtensions::TweenFade(image, 0, 0.1f, ActiveState::FollowAlpha, Complete());
    Frame(0.05);
    EXPECT_TRUE(object.IsActive());
    Frame(0.05);
    EXPECT_FALSE(object.IsActive());
    EXPECT_EQ(image.GetColor(), (Engine::Color{0.1f, 0.2f, 0.3f, 0}));
    EXPECT_EQ(completions, 1);

    // This overload takes a start and an end value. The object is active again while the alpha is
    // still rising.
    TweenerExtensions::TweenFade(image, 0, 1, 0.1f);
    Frame(0.05);
    EXPECT_TRUE(object.IsActive());
    Frame(0.05);
    // `Keep` leaves the object active even at alpha 0.
    TweenerExtensions::TweenFade(image, 0, 0.01f, ActiveState::Keep);
    Frame(0.05);
    EXPECT_EQ(image.Alpha(), 0);
    EXPECT_TRUE(object.IsActive());
}

TEST_F(TweenerExtensionsTest, EndsWithoutCompletionWhenItsTargetIsGone) {
    // The completion holds a second reference to `held`. A count of 1 at the end proves that the
    // tween released its callback although it never called it.
    auto held = std::make_shared<int>();
    TweenerExtensions::TweenColor(image, {0, 0, 0, 0}, 0.1f, [this, held] { ++completions; });
    TweenerExtensions::TweenActive(object, false, 0.1f, Complete());
    Frame(0.05);
    object.Destroy();
    Frame(0.05);
    Frame(0.05);
    EXPECT_EQ(held.use_count(), 1);
    EXPECT_EQ(completions, 0);
    // With a null target, even a duration of 0 does not call the completion.
    TweenerExtensions::TweenColor(nullptr, {}, 0, Complete());
    EXPECT_EQ(completions, 0);
}

TEST_F(TweenerExtensionsTest, ASourceHasOneVolumeTween) {
    auto& source = object.Add<AudioSource>();
    // The second volume tween replaces this one, so this completion must never run. The second
    // starts at 0.5, so half way to 1 is 0.75.
    TweenerExtensions::TweenVolume(source, 0, 0.1f, [] { FAIL(); });
    TweenerExtensions::TweenVolume(source, 0.5f, 1, 0.1f, Complete(), Easings::Linear());
    Frame(0.05);
    EXPECT_FLOAT_EQ(source.volume, 0.75f);
    Frame(0.05);
    EXPECT_EQ(completions, 1);
}

TEST_F(TweenerExtensionsTest, WaitsAndSwitchesInALaterPass) {
    TweenerExtensions::TweenWait(0, Complete());
    // Adds 10 only if the object is already inactive when the callback runs. Together with the 1
    // from `TweenWait`, this makes 11.
    TweenerExtensions::TweenActive(object, false, 0, [this] { completions += object.IsActive() ? 0 : 10; });
    EXPECT_EQ(completions, 0);
    Frame();
    EXPECT_EQ(completions, 11);
}

} // namespace
