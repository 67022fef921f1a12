/*
 * Checks how the wishes of several screens about multi-touch combine: the latest one that has not
 * been reverted decides, and without one it is off. Each wish carries the address of its sender,
 * by which a later revert finds it.
 */
#include "app/agents/Root.h"

#include "engine/ui/Keyboard.h"
#include "tests/engine/ui/TouchStage.h"

#include <gtest/gtest.h>

using namespace Kinetra;
using namespace TouchInputEvents;

namespace {

class TouchInputTest : public TouchStage {
protected:
    Engine::Keyboard keyboard{loop};
    Root& root = NewObject("Root").Add<Root>();
    bool IsMultiTouch() const { return pointers.IsMultiTouch(); }
};

TEST_F(TouchInputTest, TheLatestWishThatIsLeftDecides) {
    struct Screen final : IMediator {
        void Notify(const EventPtr&) override {}
    } pad, editor;
    EXPECT_FALSE(IsMultiTouch());
    root.Notify(EnableMultiTouch(&pad));
    EXPECT_TRUE(IsMultiTouch());
    root.Notify(DisableMultiTouch(&editor));
    EXPECT_FALSE(IsMultiTouch());
    root.Notify(RevertMultiTouch(&editor));
    EXPECT_TRUE(IsMultiTouch());
    root.Notify(DisableMultiTouch(&editor));
    // The older wish goes first here, so the newer "off" must stay in force.
    root.Notify(RevertMultiTouch(&pad));
    EXPECT_FALSE(IsMultiTouch());
    root.Notify(RevertMultiTouch(&editor));
    EXPECT_FALSE(IsMultiTouch());
}

} // namespace
