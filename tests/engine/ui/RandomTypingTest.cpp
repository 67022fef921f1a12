/*
 * Sends 5000 random steps of typing, composing, replacing, moving, deleting and pasting to a text
 * field and does the same to a simple model. After every step the text must agree. While the field
 * is being edited, the reported cursor and anchor and the visible label must agree too. The model
 * counts in characters, the input methods in UTF-16 units and the reports in bytes, so the
 * conversions between them are tested as well.
 */
#include "TouchStage.h"

#include "engine/core/Text.h"
#include "engine/services/Clipboard.h"
#include "engine/ui/Template.h"
#include "engine/ui/controls/TextField.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/RandomPlay.h"

#include <climits>

using namespace Engine;

namespace {

// In UTF-16 units, and given to both the field and the model. It is small, so that random words
// often reach it.
constexpr std::size_t limit = 12;

// A simple model of a text field, which works with whole characters. The real text field must behave like it.
struct Model {
    using Characters = std::vector<std::string>;

    // One entry per code point. The original is the text from the start of the editing, to which
    // Escape returns.
    Characters text, original;
    // Indexes into text, from 0 to its size. The selection lies between them, in either order, and
    // is empty if they are equal.
    std::size_t cursor = 0, anchor = 0;
    // Text that an input method has not finished. It is shown at the cursor but is not part of the
    // text and does not count towards the limit.
    std::string composing;

    // Bytes of the form 10xxxxxx continue a UTF-8 character and join the one before. The text must
    // therefore start with a whole character.
    static Characters Split(const std::string& text) {
        Characters result;
        for (char c : text)
            if ((c & 0xC0) == 0x80)
                result.back() += c;
            else
                result.push_back({c});
        return result;
    }
    std::string First(std::size_t count) const {
        std::string result;
        for (std::size_t i = 0; i < count; ++i)
            result += text[i];
        return result;
    }
    std::string Text() const { return First(text.size()); }
    std::size_t Begin() const { return std::min(cursor, anchor); }
    std::size_t End() const { return std::max(cursor, anchor); }
    // Finds the last place that is at most so many UTF-16 units from the start. An offset inside a
    // character is rounded down: in "a😀", 2 units give place 1, because the emoji ends at 3.
    std::size_t PlaceOf(long units) const {
        std::size_t place = 0;
        while (place < text.size() && long(Utf16Length(First(place + 1))) <= units)
            ++place;
        return place;
    }

    // Replaces the selection and ends the composing. With an empty string it just deletes the
    // selection.
    void Type(const std::string& entered) {
        std::size_t place = Begin();
        text.erase(text.begin() + long(place), text.begin() + long(End()));
        for (auto& character : Split(entered)) {
            // Stops at the first character that does not fit, even if a later one would. With 11
            // units in the text, "😀a" adds nothing, because the emoji needs 2.
            if (Utf16Length(Text() + character) > limit)
                break;
            text.insert(text.begin() + long(place++), character);
        }
        cursor = anchor = place;
        composing.clear();
    }
    void Compose(const std::string& composed) {
        // Composing replaces the selection as soon as there is something to show. An empty
        // composition leaves the selection alone.
        if (!composed.empty() && cursor != anchor)
            Type("");
        composing = composed;
    }
    // The range is given in UTF-16 units from the cursor, after the selection has been deleted.
    void Replace(long first, long count, const std::string& entered) {
        if (cursor != anchor)
            Type("");
        // A start before the text is moved to 0 without shortening the range. With the cursor at 2
        // units, -5 and a count of 3 cover the units 0 to 3.
        long from = std::max(0l, long(Utf16Length(First(cursor))) + first);
        anchor = PlaceOf(from);
        cursor = PlaceOf(from + std::max(0l, count));
        Type(entered);
    }
    void Move(int way, bool selects) {
        // Without selecting, a step out of a selection goes to its edge on that side and not one
        // character further.
        bool leaves = cursor != anchor && !selects;
        cursor = leaves ? (way < 0 ? Begin() : End()) : std::clamp(long(cursor) + way, 0l, long(text.size()));
        anchor = selects ? anchor : cursor;
    }
    void Delete(int way) {
        // Without a selection, the neighbouring character is selected first. At either end there
        // is none, so nothing is deleted.
        if (cursor == anchor)
            Move(way, true);
        // Type clears the composition, but deleting must not end it.
        auto kept = composing;
        Type("");
        composing = kept;
    }
};

class RandomTyping : public TouchStage {
protected:
    FixedWidthShaper shaper;
};

TEST_F(RandomTyping, AFieldAgreesWithItsModelWhateverKeysAndInputMethodsDo) {
    Node node{"field", Anchored(Place::BottomLeft, 100, 20, 100, 100), Image(), TextField({.limit = limit}),
              Node{"label", Stretched(), Text("", {.size = 20})}};
    auto& field = *canvas.GetObject().AddChild(node.Take()).Find<TextField>();
    auto& label = *field.GetObject().FindInChildren<Text>();
    auto& device = DeviceInput::Current();
    DeviceInput::EditedText told;
    auto edits = device.TextEdited.Connect([&](auto& text) { told = text; });

    RandomPlay random(1);
    auto below = [&](unsigned count) { return int(random() % count); };
    auto word = [&] {
        // The parts differ in bytes and UTF-16 units. The last one is made of two code points,
        // between which the cursor can stop.
        constexpr const char* parts[]{"a", "ä", "한", "😀", " ", "👩🏽"};
        std::string result;
        for (int length = below(4); length > 0; --length)
            result += parts[below(std::size(parts))];
        return result;
    };

    Model model;
    for (int step = 0; step < 5000; ++step) {
        // The editing may have ended in the step before. Beginning it again selects the whole text
        // with the cursor at the end.
        if (!field.IsEditing()) {
            field.BeginEditing();
            model.original = model.text;
            model.cursor = model.text.size();
            model.anchor = 0;
        }
        int action = below(10), way = below(2) ? 1 : -1;
        bool selects = below(2);
        auto entered = word();
        SCOPED_TRACE(testing::Message() << "step " << step << ", action " << action << ", \"" << entered << '"');
        switch (action) {
        case 0:
            device.TextEntered(entered);
            model.Type(entered);
            break;
        case 1:
        case 2:
            device.TextComposing(entered);
            model.Compose(entered);
            break;
        case 3: {
            // The start lies between -8 and 3, often outside the text. One count in six is huge,
            // to reach past any end.
            int first = below(12) - 8, count = below(6) ? below(6) : INT_MAX;
            if (below(10) == 0)
                first = way > 0 ? INT_MAX : INT_MIN;
            // The range is announced first and takes effect with the text that follows. The model
            // does both in one call.
            device.TextReplacing(first, count);
            device.TextEntered(entered);
            model.Replace(first, count, entered);
            break;
        }
        case 4:
        case 5:
            device.KeyTyped(way < 0 ? Key::Left : Key::Right, selects, false);
            model.Move(way, selects);
            break;
        case 6:
            device.KeyTyped(way < 0 ? Key::Backspace : Key::Delete, false, false);
            model.Delete(way);
            break;
        case 7:
            Clipboard::Current().SetText(entered);
            device.KeyTyped(Key::A, false, true);
            device.KeyTyped(Key::V, false, true);
            model.cursor = model.text.size();
            model.anchor = 0;
            model.Type(entered);
            break;
        case 8:
            device.KeyTyped(Key::Return, false, false);
            // Return takes over an unfinished composition as if it had been typed.
            if (!model.composing.empty())
                model.Type(std::string(model.composing));
            break;
        default:
            device.KeyTyped(Key::Escape, false, false);
            model.text = model.original;
            model.composing.clear();
        }
        Frame();
        // The first difference ends the test, since all later steps would build on it.
        ASSERT_EQ(field.GetText(), model.Text());
        if (!field.IsEditing())
            continue;
        ASSERT_EQ(told.text, model.Text());
        ASSERT_EQ(told.cursor, model.First(model.cursor).size());
        ASSERT_EQ(told.anchor, model.First(model.anchor).size());
        // The label also shows the composition at the cursor: "ab" with the cursor after "a" and
        // "한" being composed reads "a한b".
        ASSERT_EQ(label.GetText(), model.Text().insert(told.cursor, model.composing));
    }
    field.EndEditing();
}

} // namespace
