/*
 * Runs a small animator through its states frame by frame and checks where it is, how far it has
 * come and which ends it reports. Start builds the four states for both tests. Their functions
 * store the progress in turn and the event appends the names of ended states to heard, so a test
 * can read back the order.
 */
#include "tests/engine/Stage.h"

#include "engine/ui/Animator.h"

using namespace Engine;

namespace {

class AnimatorTest : public Stage {
protected:
    std::string heard;
    // Starts outside the range of progress, so a state that has not run yet can be told from one
    // at 0.
    float turn = -1;

    Animator& Start() {
        // Idle leaves for Joining by a trigger or for Spinning by a flag. Spinning repeats until
        // the flag is off, and Joined leads nowhere.
        auto& animator = NewObject().Add<Animator>(std::vector<AnimatorState>{
            {"Idle", 0, {}, {{.to = "Joining", .trigger = "Connecting"}, {.to = "Spinning", .flag = "Loading"}}},
            {"Joining", 0.4f, [this](float progress) { turn = progress; }, {{.to = "Joined"}}},
            {"Joined"},
            {"Spinning", 1, [this](float progress) { turn = progress; }, {{"Idle", {}, "Loading", false}}, true},
        });
        animator.StateEnded.Add([this](const std::string& state) { heard += state + " "; });
        return animator;
    }
};

TEST_F(AnimatorTest, TriggersAndTheEndOfAStateLeadOn) {
    auto& animator = Start();
    Frames(3, 0.1);
    EXPECT_EQ(animator.CurrentState(), "Idle");
    animator.SetTrigger("Connecting");
    Frame(0.1);
    EXPECT_EQ(animator.CurrentState(), "Joining");
    // The frame that enters a state shows it at 0. The next one adds 0.1 of 0.4 seconds, a
    // quarter.
    EXPECT_EQ(turn, 0);
    Frame(0.1);
    EXPECT_NEAR(turn, 0.25f, 0.001f);
    Frames(4, 0.1);
    // The frames go beyond the end of the state, but its last progress is exactly 1.
    EXPECT_EQ(turn, 1);
    EXPECT_EQ(animator.CurrentState(), "Joined");
    Frames(3, 0.1);
    // Joined is reported once although it stays current, because it has no length and no
    // successor.
    EXPECT_EQ(heard, "Idle Joining Joined ");

    animator.SetTrigger("Connecting");
    // Without the reset, the waiting trigger would lead out of Idle again.
    animator.ResetTrigger("Connecting");
    animator.Play("Idle");
    Frames(3, 0.1);
    EXPECT_EQ(animator.CurrentState(), "Idle");
    EXPECT_THROW(animator.Play("Elsewhere"), std::invalid_argument);
}

TEST_F(AnimatorTest, AFlagHoldsAStateThatRepeats) {
    auto& animator = Start();
    Frame();
    animator.SetFlag("Loading", true);
    Frame(0.1);
    // Forgets the end of Idle, so that only the rounds of Spinning are counted.
    heard.clear();
    // 2.5 seconds of a state that lasts one: two rounds end and the third is half done.
    Frames(5, 0.5);
    EXPECT_EQ(heard, "Spinning Spinning ");
    EXPECT_NEAR(turn, 0.5f, 0.001f);
    animator.SetFlag("Loading", false);
    Frame(0.1);
    EXPECT_EQ(animator.CurrentState(), "Idle");
}

} // namespace
