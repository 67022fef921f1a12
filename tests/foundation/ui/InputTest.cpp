/*
 * Checks who may use the input and which jobs a key sets off. The fixture writes what happens into
 * one string: a minus or plus when the locker announces that interaction is off or on, and a
 * letter for each job that runs. Heard returns that string and empties it, so each expectation
 * covers just the time since the one before. Key changes are handed to the device input, and jobs
 * answer in the next frame. Shortcuts and the conversion of digit keys are tested without the
 * fixture's jobs.
 */
#include "engine/ui/Keyboard.h"
#include "foundation/ui/input/KeyCodeUtils.h"
#include "foundation/ui/input/KeyboardInputManager.h"
#include "tests/engine/Stage.h"

using namespace Common;
using Engine::Key;

namespace {

class InputTest : public Stage {
protected:
    Engine::Keyboard keyboard{loop};
    InteractionLocker& locker = NewObject().Add<InteractionLocker>();
    KeyboardInputManager& manager = NewObject().Add<KeyboardInputManager>();
    std::string heard;

    void SetUp() override {
        // Both are initialized by hand here, before the handler is added, so what initializing
        // announces is not part of a test's string.
        locker.Initialize(nullptr);
        manager.Initialize(nullptr);
        locker.InteractionStatusChanged.Add([this](bool enabled) { heard += enabled ? '+' : '-'; });
    }
    std::string Heard() { return std::exchange(heard, {}); }
    std::function<void()> Say(char what) {
        return [this, what] { heard += what; };
    }
    void Press(Key key) { Engine::DeviceInput::Current().KeyChanged(key, true); }
    void Release(Key key) { Engine::DeviceInput::Current().KeyChanged(key, false); }
};

TEST_F(InputTest, TheLastLockToEndFreesInteraction) {
    // The owners of locks are told apart by address alone, so two plain characters will do.
    char first = 0, second = 0;
    locker.LockInteraction(&first, 0.1f);
    locker.LockInteraction(&first, 0.2f);
    locker.LockInteraction(&second, 0.05f);
    EXPECT_EQ(Heard(), "---");
    locker.UnlockInteraction(&first);
    // One call ends both locks of first, but second still holds its own, so interaction is
    // announced as off once more.
    EXPECT_EQ(Heard(), "-");
    Frame(0.04);
    EXPECT_EQ(Heard(), "");
    // Now 0.08 seconds have passed, more than the 0.05 of second. Had the 0.2 of first survived,
    // no plus would come yet.
    Frame(0.04);
    EXPECT_EQ(Heard(), "+");
    Frames(10);
    // A lock without an owner locks nothing; what is announced is that interaction is on.
    locker.LockInteraction(nullptr, 1);
    EXPECT_EQ(Heard(), "+");
}

TEST_F(InputTest, ALockOfNoTimeLastsIntoTheNextFrame) {
    InteractionLocker::Instance->LockInteraction(this, 0);
    EXPECT_EQ(Heard(), "-");
    Frame();
    EXPECT_EQ(Heard(), "+");
}

TEST_F(InputTest, NobodyStaysLockedOutWhenTheLockerEnds) {
    locker.LockInteraction(this, 100);
    // Ending the locker frees interaction at once, although the lock had 100 seconds to run, and
    // clears Instance. Destroying the object afterwards must cope with a locker that has already
    // ended; it announces the plus again.
    locker.TearDown();
    EXPECT_EQ(Heard(), "-+");
    EXPECT_FALSE(InteractionLocker::Instance);
    locker.GetObject().Destroy();
    Frame();
    EXPECT_EQ(Heard(), "+");
}

// Jobs belong to an owner: they can be paused or removed through it, and they no longer run once
// it is destroyed.
struct Owner : Engine::Trackable {};

TEST_F(InputTest, JobsRunOnTheirEventsOnceAFrame) {
    Owner owner;
    auto& listener = manager.GetListener();
    listener.AddKeyDownJob(owner, Say('d'), {Key::A, Key::C});
    listener.AddKeyJob(owner, Say('h'), {Key::A});
    listener.AddKeyUpJob(owner, Say('u'), {Key::A});
    auto job = std::make_shared<KeyEventJob>(owner, KeyEventType::OnKeyDown, std::vector{Key::C}, Say('x'));
    listener.AddKeyEventJobs({job});
    listener.AddKeyEventJobs({job});
    Press(Key::C);
    Press(Key::A);
    Frame();
    // Both keys of the first job went down, but it runs once. The job x was added twice and also
    // runs once. The order is that in which the jobs were added, not that of the presses.
    EXPECT_EQ(Heard(), "dhx");
    Frame();
    EXPECT_EQ(Heard(), "h");
    Release(Key::A);
    Frame();
    EXPECT_EQ(Heard(), "u");
}

TEST_F(InputTest, JobsFollowTheirOwner) {
    auto& listener = manager.GetListener();
    Owner paused, removing, removed;
    auto gone = std::make_unique<Owner>();
    listener.AddKeyDownJob(paused, Say('p'), {Key::Escape});
    // This job changes the list of jobs while the listener is going through it. The two jobs after
    // it, one removed and one with its owner destroyed, must not run in the same frame.
    listener.AddKeyDownJob(removing,
                           [&] {
                               heard += 'r';
                               listener.RemoveJobsFor(removed);
                               gone.reset();
                           },
                           {Key::Escape});
    listener.AddKeyDownJob(removed, Say('x'), {Key::Escape});
    listener.AddKeyDownJob(*gone, Say('g'), {Key::Escape});
    listener.StopListening(paused);
    Press(Key::Escape);
    Frame();
    EXPECT_EQ(Heard(), "r");
    listener.StartListening(paused);
    // The key must go up before it can go down again; holding it would not set off a key-down job.
    Release(Key::Escape);
    Press(Key::Escape);
    Frame();
    EXPECT_EQ(Heard(), "pr");
}

TEST_F(InputTest, KeysWaitForNobodyWhileInteractionIsLocked) {
    Owner owner;
    manager.GetListener().AddKeyDownJob(owner, Say('d'), {Key::A});
    locker.LockInteraction(this, 0.03f);
    Press(Key::A);
    // The lock ends during these frames. The press made under it is dropped and not kept for
    // later, so the only d comes from the second press.
    Frames(3);
    Release(Key::A);
    Press(Key::A);
    Frame();
    EXPECT_EQ(Heard(), "-+d");
}

TEST_F(InputTest, AShortcutNeedsBothKeys) {
    using namespace ShortcutManager;
    Press(Key::L);
    Frame();
    EXPECT_FALSE(IsMultiShortcutActive(Key::L, KeyType::Down, controlMeta));
    Press(controlMeta);
    Frame();
    // L went down a frame before the other key, so this does not count as the shortcut being
    // pressed, only as being held.
    EXPECT_FALSE(IsMultiShortcutActive(Key::L, KeyType::Down, controlMeta));
    EXPECT_TRUE(IsMultiShortcutActive(Key::L, KeyType::Continoues, controlMeta));
    Release(Key::L);
    Frame();
    EXPECT_TRUE(IsMultiShortcutActive(Key::L, KeyType::Up, controlMeta));
    // Here both keys are up again before the frame begins, though controlMeta was down from
    // earlier. The shortcut must still be noticed.
    Press(Key::L);
    Release(Key::L);
    Release(controlMeta);
    Frame();
    EXPECT_TRUE(IsMultiShortcutActive(Key::L, KeyType::Down, controlMeta));
    EXPECT_THROW(IsMultiShortcutActive(Key::L, static_cast<KeyType>(3), controlMeta), std::out_of_range);
}

TEST(KeyCodeUtils, KnowTheDigitsOfBothRows) {
    using namespace KeyCodeUtils;
    EXPECT_EQ(GetKeyCodesForIntegerString("4"), (std::vector{Key(52), Key(260)}));
    // Only a single digit has keys. A number outside that range and a text that is no number fail
    // with different exceptions.
    for (auto text : {"10", "-1"})
        EXPECT_THROW(GetKeyCodesForIntegerString(text), std::out_of_range) << text;
    EXPECT_THROW(GetKeyCodesForIntegerString("four"), std::invalid_argument);
    // Ten digits with two keys each make 20, and converting a key back must give the digit it is
    // listed with.
    EXPECT_EQ(GetNumberKeyCodes().size(), 20u);
    for (auto& [key, digit] : GetNumberKeyCodes())
        EXPECT_EQ(std::to_string(KeyCodeToInteger(key)), digit);
}

} // namespace
