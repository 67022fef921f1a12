/*
 * Checks how input reaches the handlers of `DeviceInput`. Both tests append what arrives to one
 * string, `heard`, and compare it with the expected text, so the order of events counts too. The
 * first test runs the app's loop while `Watcher` starts a script that moves the mouse and presses
 * keys through X11. The second sends Qt events straight to the window and does not run the loop.
 */
#include "Screen.h"

#include "engine/core/EnumText.h"
#include "engine/services/Input.h"
#include "engine/services/Screen.h"
#include "engine/services/System.h"
#include "engine/ui/Pointer.h"

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QTest>
#include <QWindow>

#include <cstdlib>
#include <sstream>

using namespace Engine;

namespace {

// Sends input to the window. Quits the app after the last event or, if that does not arrive, after a minute.
struct Watcher : Component {
    std::string lastLine;
    std::string* heard = nullptr;
    std::chrono::steady_clock::time_point end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    bool started = false, hasFocus = false, toldToQuit = false;

    void FocusChanged(bool focused) override { hasFocus = focused; }
    void Quitting() override { toldToQuit = true; }
    void Update() override {
        if (!started && Time().FrameNumber() > 5) {
            started = true;
            // Runs the commands in the background, so that the window can process the input meanwhile.
            ASSERT_EQ(std::system(R"(
                ( window=$(xdotool search --sync --onlyvisible --name '^Kinetra$' | head -1)
                  xdotool windowmove $window 0 0 windowfocus --sync $window
                  xdotool mousemove --window $window 100 50 mousedown 1 mousemove --window $window 300 60 mouseup 1
                  xdotool click 2 click 3 click 4 key --delay 30 Escape type --delay 30 'aB'
                  xdotool keydown x sleep 1 keyup x
                  xdotool keydown 1 keydown shift keyup 1 keyup shift
                  xdotool keydown Shift_L keydown Shift_R keyup Shift_L sleep 0.3 key y keyup Shift_R
                  xdotool key Return ) >/dev/null 2>&1 &)"),
                      0);
        }
        // The time limit gives the same exit code as success, so a missing event shows up only
        // when `heard` is compared.
        if (heard->find(lastLine) != heard->npos || std::chrono::steady_clock::now() > end)
            System::Current().Quit(7);
    }
};

TEST_F(ScreenTest, WhatTheUserDoesArrivesAndTheWindowEndsTheApp) {
    std::string heard;
    auto say = [&](auto... parts) {
        std::ostringstream line;
        (line << ... << parts) << '\n';
        heard += line.str();
    };
    auto& input = DeviceInput::Current();
    float height = 0;
    Connection connections[] = {
        input.Mouse.Connect([&](int button, DeviceInput::Phase phase, Vector2 position) {
            // Positions count from the bottom, but xdotool counts from the top. A y of height - 50
            // thus becomes the 50 of the script.
            height = Screen::Current().size.y;
            if (phase != DeviceInput::Phase::Move)
                say("button ", button, phase == DeviceInput::Phase::Down ? " down " : " up ", position.x, " ",
                    height - position.y);
        }),
        input.Wheel.Connect([&](Vector2, Vector2 notches) { say("wheel ", notches.x, " ", notches.y); }),
        input.KeyChanged.Connect([&](Key key, bool down) { say("key ", int(key), down ? " down" : " up"); }),
        input.TextEntered.Connect([&](const std::string& text) {
            // The script holds this key for a second, and the number of repeated letters depends
            // on the keyboard's repeat rate.
            if (text != "x")
                say("text ", text);
        }),
    };
    auto& watcher = NewObject().Add<Watcher>();
    watcher.heard = &heard;
    watcher.lastLine = "key 13 up";

    EXPECT_EQ(Device().Run(loop, world), 7);
    EXPECT_TRUE(watcher.hasFocus);
    EXPECT_TRUE(watcher.toldToQuit);
    // The middle and right clicks leave no line. Holding x gives one down and one up, without
    // repetitions. The key 1 keeps its number 49 although Shift is held when it is released. Both
    // Shift keys are 304, and releasing one while the other is held is not reported.
    EXPECT_EQ(heard, "button -1 down 100 50\nbutton -1 up 300 60\n"
                     "wheel 0 1\n"
                     "key 27 down\nkey 27 up\n"
                     "key 97 down\ntext a\nkey 97 up\n"
                     "key 304 down\nkey 98 down\ntext B\nkey 304 up\nkey 98 up\n"
                     "key 120 down\nkey 120 up\n"
                     "key 49 down\ntext 1\nkey 304 down\nkey 49 up\nkey 304 up\n"
                     "key 304 down\nkey 304 down\nkey 121 down\ntext Y\nkey 121 up\nkey 304 up\n"
                     "key 13 down\nkey 13 up\n");
}

TEST_F(ScreenTest, FingersCountFromZeroAndComposedTextArrives) {
    std::string heard;
    auto& input = DeviceInput::Current();
    Connection connections[] = {
        input.Touch.Connect([&](int finger, DeviceInput::Phase phase, Vector2 position) {
            heard += std::to_string(finger) + ToText(phase) + std::to_string(int(position.x)) + " ";
        }),
        input.TextComposing.Connect([&](const std::string& text) { heard += "(" + text + ") "; }),
        input.TextEntered.Connect([&](const std::string& text) { heard += text + " "; }),
        input.TextReplacing.Connect(
            [&](int first, int count) { heard += std::to_string(first) + ":" + std::to_string(count) + " "; }),
    };
    auto window = QGuiApplication::allWindows().first();
    window->show();
    std::unique_ptr<QPointingDevice> fingers(QTest::createTouchDevice());
    // Each of these statements sends one event with all its fingers, when the temporary sequence
    // is destroyed at its end.
    QTest::touchEvent(window, fingers.get()).press(7, {10, 10});
    QTest::touchEvent(window, fingers.get()).press(9, {20, 10}).move(7, {11, 10});
    QTest::touchEvent(window, fingers.get()).release(7, {11, 10}).stationary(9);
    QTest::touchEvent(window, fingers.get()).press(12, {30, 10}).stationary(9);
    QTest::touchEvent(window, fingers.get()).release(12, {30, 10}).release(9, {20, 10});
    // Finger 7 gets the number 0 and finger 9 the number 1. Once 7 is lifted, 12 takes the free 0,
    // while 9 keeps its 1. Resting fingers are not reported.
    EXPECT_EQ(std::exchange(heard, {}), "0Down10 0Move11 1Down20 0Up11 0Down30 1Up20 0Up30 ");

    QInputMethodEvent composing("e", {}), done, deletion;
    done.setCommitString("é");
    deletion.setCommitString("", -1, 1);
    QGuiApplication::sendEvent(window, &composing);
    QGuiApplication::sendEvent(window, &done);
    QGuiApplication::sendEvent(window, &deletion);
    // A commit also reports the composed text, which is then empty. The deletion replaces the
    // character before the cursor with an empty text, which is reported too and leaves the two
    // spaces.
    EXPECT_EQ(std::exchange(heard, {}), "(e) é () -1:1  () ");

    // A tap enters the composed word. Some input methods then enter the same word again, which must be ignored.
    done.setCommitString("e");
    QGuiApplication::sendEvent(window, &composing);
    QTest::touchEvent(window, fingers.get()).press(7, {10, 10});
    QGuiApplication::sendEvent(window, &done);
    QGuiApplication::sendEvent(window, &done);
    // The tap yields the word before its own `0Down10`. The first `done` is swallowed as the
    // repetition, but the second counts as new text.
    EXPECT_EQ(heard, "(e) e () 0Down10 e () ");
    QTest::touchEvent(window, fingers.get()).release(7, {10, 10});

    // These offsets count UTF-8 bytes: ä has 2 and the emoji 4, so 2 to 6 selects the emoji. Qt
    // counts UTF-16 units, 1 and 2 here, hence 1 to 3 below. The answer gives the start of the
    // selection as the cursor, even though the cursor is at its end.
    input.TextEdited({.text = "ä😀b", .cursor = 6, .anchor = 2, .area = {}, .digits = true});
    QInputMethodQueryEvent question(Qt::ImQueryAll);
    QGuiApplication::sendEvent(window, &question);
    EXPECT_EQ(question.value(Qt::ImSurroundingText).toString(), "ä😀b");
    EXPECT_EQ(question.value(Qt::ImCurrentSelection).toString(), "😀");
    EXPECT_EQ(question.value(Qt::ImCursorPosition).toInt(), 1);
    EXPECT_EQ(question.value(Qt::ImAnchorPosition).toInt(), 3);
    EXPECT_EQ(question.value(Qt::ImHints).toInt(), Qt::ImhDigitsOnly);
    window->hide();
}

} // namespace
