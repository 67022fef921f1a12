#include "engine/ui/Keyboard.h"
#include "tests/engine/Stage.h"

using namespace Engine;

namespace {

class KeyboardTest : public Stage {
protected:
    Keyboard keyboard{loop};
    Event<Key, bool>& change = DeviceInput::Current().KeyChanged;

    // Returns a letter for each state of the key: "d" (went down), "h" (is held), "u" (was released).
    std::string States(Key key) {
        return std::string(keyboard.WentDown(key) ? "d" : "") + (keyboard.IsHeld(key) ? "h" : "") +
               (keyboard.WasReleased(key) ? "u" : "");
    }
};

TEST_F(KeyboardTest, AKeyGoesDownOnceIsHeldAndReleased) {
    change(Key::Escape, true);
    Frame();
    EXPECT_EQ(States(Key::Escape), "dh");
    change(Key::Escape, true); // another key with the same key code is pressed, too
    Frame();
    EXPECT_EQ(States(Key::Escape), "h");
    change(Key::Escape, false);
    Frame();
    EXPECT_EQ(States(Key::Escape), "u");
    Frame();
    EXPECT_EQ(States(Key::Escape), "");
    change(Key::A, true);
    change(Key::A, false);
    Frame();
    EXPECT_EQ(States(Key::A), "dhu");
}

TEST_F(KeyboardTest, TheActiveKeysAreInOrderAndLetGoWithTheFocus) {
    change(Key::LeftControl, true);
    change(Key::Z, true);
    Frame();
    change(Key::A, true);
    Frame();
    EXPECT_EQ(keyboard.Active(), (std::vector{Key::A, Key::Z, Key::LeftControl}));
    DeviceInput::Current().FocusLost();
    Frame();
    EXPECT_EQ(States(Key::LeftControl) + States(Key::Z) + States(Key::A), "uuu");
    Frame();
    EXPECT_TRUE(keyboard.Active().empty());
}

} // namespace
