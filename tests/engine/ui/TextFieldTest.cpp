/*
 * Drives one text field through simulated input and compares its text, its label and the events it
 * sends. `Type` and `Press` hand input to the device and run a frame, in which the field takes it
 * up, while `Tap` goes through the pointers of the canvas. The listeners added in `SetUp` write to
 * one list, `heard`, so the tests can check the order of events as well as their texts. Input
 * reaches a field while it is being edited, so a test first taps it or calls `BeginEditing`.
 */
#include "TouchStage.h"

#include "engine/services/Clipboard.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Template.h"
#include "engine/ui/controls/TextField.h"
#include "tests/engine/FixedWidthShaper.h"

using namespace Engine;

namespace {

// A field of 100 by 20; each character is 10 wide.
class TextFieldTest : public TouchStage {
protected:
    FixedWidthShaper shaper;
    // Must stay above `hint`, which is looked up in this field while the members are initialized
    // in their order of declaration.
    TextField& field = NewField();
    DeviceInput& device = DeviceInput::Current();
    std::vector<std::string> heard;
    Text& hint = *field.GetObject().FindChild("hint")->Find<Text>();

    // Every field lies at the same place, from (100, 100) to (200, 120). A test with two fields
    // therefore starts the editing by calls, not by taps.
    TextField& NewField() {
        Node node{
            "field",     Anchored(Place::BottomLeft, 100, 20, 100, 100),     Image(),
            TextField(), Node{"label", Stretched(), Text("", {.size = 20})}, Node{"hint", Stretched(), Text("Name")}};
        return *canvas.GetObject().AddChild(node.Take()).Find<TextField>();
    }
    void SetUp() override {
        field.Changed.Add([this](const std::string& text) { heard.push_back("changed " + text); });
        field.Submitted.Add([this](const std::string& text) { heard.push_back("submitted " + text); });
        field.Ended.Add([this](const std::string& text) { heard.push_back("ended " + text); });
    }
    void Type(const std::string& text) {
        device.TextEntered(text);
        Frame();
    }
    void Press(Key key, bool shift = false, bool command = false) {
        device.KeyTyped(key, shift, command);
        Frame();
    }
    // What the label shows. It differs from `GetText` while an input method is composing a word.
    std::string Shown() { return field.GetObject().FindInChildren<Text>()->GetText(); }
};

TEST_F(TextFieldTest, ATapSelectsTheTextSoThatTypingReplacesIt) {
    // `Notify::No` keeps this text out of `heard`, which is compared as a whole below.
    field.SetText("old", Notify::No);
    Type("unheard");
    Tap({110, 110});
    Type("n");
    Type("ew");
    Press(Key::Return);
    Type("unheard");
    EXPECT_EQ(heard, (std::vector<std::string>{"changed n", "changed new", "submitted new", "ended new"}));
    EXPECT_EQ(Shown(), "new");
    EXPECT_FALSE(hint.IsEnabled());
    field.SetText("");
    EXPECT_TRUE(hint.IsEnabled());
}

// The order matters to a button such as "OK": when it hears of the press, the field has already
// ended and its final text is known.
TEST_F(TextFieldTest, APressElsewhereEndsTheEditingBeforeAnybodyHearsOfIt) {
    struct Confirm : Component, IPointerDown {
        std::vector<std::string>* heard = nullptr;
        void PointerDown(Pointer&) override { heard->push_back("pressed"); }
    };
    NewSurface("confirm", {0, 0, 50, 50}).Add<Confirm>().heard = &heard;
    std::vector<bool> keyboard;
    auto shows = device.TextEditing.Connect([&](bool on, Area area) {
        keyboard.push_back(on);
        EXPECT_EQ(area, on ? Area(100, 100, 100, 20) : Area());
    });
    Tap({110, 110});
    Tap({110, 110}); // opens the keyboard again if the user has closed it
    Tap({10, 10});
    // The field is empty, so nothing follows "ended ".
    EXPECT_EQ(heard, (std::vector<std::string>{"ended ", "pressed"}));
    EXPECT_EQ(keyboard, (std::vector{true, true, false}));
}

TEST_F(TextFieldTest, KeysMoveSelectAndDeleteWholeCharacters) {
    struct Case {
        // "<" and ">" move the cursor, "{" and "}" select the characters that the cursor passes, "^" and "$" go to the
        // start and the end, "b" is Backspace, "d" is Delete. Other characters are typed.
        const char* keys;
        const char* result;
    };
    // In "<<bx" the cursor passes 😀 and "b", Backspace removes "ä", and "x" takes its place. In
    // "{{<x" two characters are selected backwards, and Left without Shift goes to the start of
    // the selection, so "x" lands before "b" and nothing is replaced.
    for (auto [keys, result] :
         {Case{"b", "aäb"}, Case{"<<bx", "axb😀"}, Case{"<d", "aäb"}, Case{"^dd", "b😀"}, Case{"<{{x", "ax😀"},
          Case{"^}}}$<x", "aäbx😀"}, Case{"{{<x", "aäxb😀"}, Case{"^b", "aäb😀"}}) {
        SCOPED_TRACE(keys);
        field.SetText("aäb😀", Notify::No);
        field.BeginEditing();
        // Editing a single line begins with all of its text selected. End drops the selection, so
        // that each case starts behind the last character.
        Press(Key::End);
        for (char c : std::string(keys)) {
            static const std::map<char, std::pair<Key, bool>> codes{
                {'<', {Key::Left, false}},   {'>', {Key::Right, false}},    {'{', {Key::Left, true}},
                {'}', {Key::Right, true}},   {'^', {Key::Home, false}},     {'$', {Key::End, false}},
                {'d', {Key::Delete, false}}, {'b', {Key::Backspace, false}}};
            if (auto code = codes.find(c); code != codes.end())
                Press(code->second.first, code->second.second);
            else
                Type(std::string(1, c));
        }
        EXPECT_EQ(field.GetText(), result);
        field.EndEditing();
    }
}

// 😀 takes two UTF-16 units, so "abc😀" would need 5 of 4. The text is cut there, and the "d" behind
// it does not slip into the free place. In bytes, "aé" takes 3 and a second "é" would make 5.
TEST_F(TextFieldTest, LimitsCountUtf16UnitsOrBytesAndCutNoCharacter) {
    field.SetRules({.limit = 4});
    field.BeginEditing();
    Type("abc😀d");
    EXPECT_EQ(field.GetText(), "abc");
    Type("de");
    EXPECT_EQ(field.GetText(), "abcd");
    field.SetText("ab😀😀");
    EXPECT_EQ(field.GetText(), "ab😀");

    field.SetRules({.byteLimit = 4});
    field.SetText("");
    Type("aéé");
    EXPECT_EQ(field.GetText(), "aé");
}

TEST_F(TextFieldTest, RefusedCharactersAndLineBreaksAreLeftOut) {
    // The filter sees single UTF-16 units. The mask matches 0xD800 to 0xDFFF, both halves of a
    // surrogate pair, so 😀 is refused as a whole.
    field.SetFilter([](char16_t unit) { return unit != u'x' && (unit & 0xF800) != 0xD800; });
    field.BeginEditing();
    Type("x");
    EXPECT_TRUE(heard.empty());
    Clipboard::Current().SetText("a\nx😀b\xFF");
    Press(Key::V, false, true);
    // The line break goes because the field has one line, "x" and 😀 because of the filter. The
    // byte 0xFF is not valid UTF-8 and becomes the replacement character, which the filter
    // accepts.
    EXPECT_EQ(field.GetText(), "ab\uFFFD");
}

TEST_F(TextFieldTest, TextTravelsThroughTheClipboard) {
    field.SetText("one two");
    field.BeginEditing();
    Press(Key::A, false, true);
    Press(Key::X, false, true);
    EXPECT_EQ(field.GetText(), "");
    Press(Key::V, false, true);
    Press(Key::V, false, true);
    EXPECT_EQ(field.GetText(), "one twoone two");
}

TEST_F(TextFieldTest, ComposedInputShowsAtTheCursorUntilItIsEntered) {
    field.SetText("ab");
    field.BeginEditing();
    Press(Key::End);
    Press(Key::Left);
    device.TextComposing("に");
    Frame();
    EXPECT_EQ(Shown(), "aにb");
    // The text being composed is only shown. It is not part of the field's text until it is
    // entered.
    EXPECT_EQ(field.GetText(), "ab");
    device.TextEntered("日");
    device.TextComposing("");
    Frame();
    EXPECT_EQ(Shown(), "a日b");

    // If the user taps elsewhere, for example on "OK", the word that is being composed must be entered.
    device.TextComposing("本");
    Frame();
    Tap({500, 500});
    EXPECT_EQ(heard.back(), "ended a日本b");
}

TEST_F(TextFieldTest, AnInputMethodKnowsAndReplacesWhatIsWritten) {
    DeviceInput::EditedText known;
    auto edits = device.TextEdited.Connect([&](auto& text) { known = text; });
    field.SetText("a😀b");
    field.BeginEditing();
    Press(Key::End);
    Type("ㅎ");
    Frame();
    EXPECT_EQ(known.text, "a😀bㅎ");
    EXPECT_EQ(known.cursor, known.text.size());
    // The start is relative to the cursor, and both numbers count UTF-16 units. Here they cover
    // "ㅎ". Further down, -4 goes back over "하", "b" and the two units of 😀, and 3 units from there
    // are "😀b".
    device.TextReplacing(-1, 1);
    Type("하");
    EXPECT_EQ(field.GetText(), "a😀b하");
    device.TextReplacing(-4, 3);
    // The replacement is completed by entered text, so an empty one is sent to delete without
    // inserting.
    Type("");
    EXPECT_EQ(field.GetText(), "a하");
}

TEST_F(TextFieldTest, EscapeRestoresTheTextAndLeadsNowhereElse) {
    Keyboard keyboard(loop);
    // Presses Escape both as a changed and as a typed key, and returns whether the rest of the
    // program sees it through `keyboard`. The key is released at the end so that the next call is
    // a new press.
    auto escape = [&] {
        device.KeyChanged(Key::Escape, true);
        Press(Key::Escape);
        bool seen = keyboard.WentDown(Key::Escape);
        device.KeyChanged(Key::Escape, false);
        return seen;
    };
    field.SetText("old");
    heard.clear();
    field.BeginEditing();
    Type("new");
    // The first Escape belongs to the field, which restores "old" and ends without submitting. The
    // second finds no editing and gets through.
    EXPECT_FALSE(escape());
    EXPECT_EQ(heard, (std::vector<std::string>{"changed new", "changed old", "ended old"}));
    EXPECT_TRUE(escape());
}

TEST_F(TextFieldTest, AFingerPlacesTheCursorAndSelects) {
    field.SetText("abcdef");
    field.BeginEditing();
    Frame(1);
    // The text starts at x = 100 and a character is 10 wide, so 121 is nearest to the boundary
    // behind the second one.
    Tap({121, 110});
    Type("-");
    EXPECT_EQ(field.GetText(), "ab-cdef");
    field.SetText("ae\u0301");
    Frame(1);
    Tap({150, 110});
    Type("b");
    EXPECT_EQ(field.GetText(), "ae\u0301b") << "a tap behind a letter must not separate it from its accent";
    field.SetText("ab-cdef");
    Frame(1);
    // The drag runs from the start to 131, just behind the third character. It selects "ab-",
    // which "+" then replaces.
    Down({100, 110});
    Move({131, 110});
    Up({131, 110});
    Type("+");
    EXPECT_EQ(field.GetText(), "+cdef");
    field.SetRules({.manyLines = true});
    Frame(1);
    Tap({121, 110});
    Tap({121, 110});
    Type("-");
    EXPECT_EQ(field.GetText(), "+c-def") << "typing after a double tap must not replace a long text";
}

TEST_F(TextFieldTest, ALongLineMovesWithItsCursor) {
    field.SetText("0123456789abcdef");
    auto& label = field.GetObject().FindInChildren<Text>()->Rect();
    field.BeginEditing();
    // 16 characters are 160 wide and the field shows 100, so the label moves 60 to the left to
    // show the cursor at the end. After the Backspace below, 150 - 100 = 50 remain.
    EXPECT_EQ(label.AnchoredPosition().x, -60);
    Press(Key::Home);
    EXPECT_EQ(label.AnchoredPosition().x, 0);
    Press(Key::End);
    Press(Key::Backspace);
    EXPECT_EQ(label.AnchoredPosition().x, -50) << "the field must show the letters before the deleted one";
    field.EndEditing();
    EXPECT_EQ(label.AnchoredPosition().x, 0);
}

TEST_F(TextFieldTest, ManyLinesMoveWithTheirCursorUntilTheFieldHasGrown) {
    field.SetRules({.manyLines = true});
    field.SetText("1\n2\n3\n4");
    field.GetObject().Rect().SetSizeDelta({100, 40});
    auto& label = field.GetObject().FindInChildren<Text>()->Rect();
    field.BeginEditing();
    EXPECT_EQ(label.AnchoredPosition().y, 40);
    Press(Key::Up);
    EXPECT_EQ(label.AnchoredPosition().y, 40);
    Press(Key::Up);
    Press(Key::Up);
    EXPECT_EQ(label.AnchoredPosition().y, 0);
    field.GetObject().Rect().SetSizeDelta({100, 80});
    Press(Key::Down);
    EXPECT_EQ(label.AnchoredPosition().y, 0);
}

TEST_F(TextFieldTest, ManyLinesTakeTheReturnKeyAndAreWalkedUpAndDown) {
    field.SetRules({.manyLines = true});
    // With many lines the editing begins behind the text and selects nothing, so Return adds a
    // line instead of replacing "abc". Up and Down keep the column: from behind "de" to behind
    // "ab", and later from behind "2" to behind "d".
    field.SetText("abc");
    field.BeginEditing();
    Press(Key::Return);
    Type("de");
    Press(Key::Up);
    Type("1");
    Press(Key::Home);
    Type("2");
    Press(Key::Down);
    Type("3");
    EXPECT_EQ(field.GetText(), "2ab1c\nd3e");
}

TEST_F(TextFieldTest, AFieldMayBeginInTheFrameInWhichAnotherIsDestroyed) {
    auto& other = NewField();
    bool keyboard = false;
    auto shows = device.TextEditing.Connect([&](bool on, Area) { keyboard = on; });
    field.BeginEditing();
    // The end of the first field must not close the keyboard that the second one has just opened.
    field.GetObject().Destroy();
    other.BeginEditing();
    Frame();
    EXPECT_TRUE(keyboard);
    Tap({500, 500});
    EXPECT_FALSE(other.IsEditing());
    EXPECT_FALSE(keyboard);
}

TEST_F(TextFieldTest, OnlyOneFieldIsEditedAndADisabledOneIsNone) {
    auto& other = NewField();
    field.BeginEditing();
    other.BeginEditing();
    EXPECT_FALSE(field.IsEditing());
    other.GetObject().SetActive(false);
    EXPECT_FALSE(other.IsEditing());
    // An inactive field refuses to begin, so the text typed below reaches neither field.
    other.BeginEditing();
    EXPECT_FALSE(other.IsEditing());
    Type("unheard");
    EXPECT_EQ(other.GetText() + field.GetText(), "");
}

} // namespace
