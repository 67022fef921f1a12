#pragma once

#include "Selectable.h"
#include "engine/services/Input.h"
#include "engine/ui/Text.h"

#include <functional>

namespace Engine {

struct TextRules {
    std::size_t limit = 0;     // maximum length in UTF-16 units; 0 means no limit
    std::size_t byteLimit = 0; // maximum length in bytes of UTF-8; `SetText` ignores this limit
    bool manyLines = false;
    bool digits = false; // only digits are accepted
};

// A text that the user can edit. Only one field is edited at a time; a press elsewhere ends the editing. By default,
// the first `Text` below the object shows the content. The second `Text` is the placeholder, which is visible while the
// field is empty. `SetLabel` and `SetPlaceholder` choose other objects.
class TextField : public Selectable, public IPotentialDrag, public IDrag {
public:
    explicit TextField(TextRules newRules = {}) : rules(newRules) {}

    // Returns the field that is being edited, or null.
    static TextField* Edited();

    Ref<Object> mark; // an object, such as an outline, that is only visible while the user edits the text

    Event<const std::string&> Changed;
    Event<const std::string&> Submitted; // raised when the return key ends the editing, before `Ended`
    Event<> Begun;
    Event<const std::string&> Ended;

    const std::string& GetText() const { return text; }
    void SetText(std::string newText, Notify notify = Notify::Yes);

    void SetLabel(Text* newLabel);
    void SetPlaceholder(Graphic* graphic);

    void SetRules(TextRules newRules) { rules = newRules; }
    // The filter is called for each UTF-16 unit that is typed or pasted. If it returns false, the whole character is
    // left out.
    void SetFilter(std::function<bool(char16_t)> newFilter) { filter = std::move(newFilter); }

    bool IsEditing() const { return editing; }
    void BeginEditing();
    void EndEditing();
    // Selects the whole text, so that typing replaces it.
    void SelectAll();

    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Update() override;
    void Resized() override { ShowCaret(); }
    void PointerDown(Pointer& pointer) override;
    void PotentialDrag(Pointer& pointer) override;
    void Drag(Pointer& pointer) override;

protected:
    void Activate() override { BeginEditing(); }

private:
    void Type(const std::string& entered);
    void Compose(const std::string& newComposing);
    void SelectTyped(int first, int count);
    void KeepComposing();
    void Press(Key key, bool selects, bool command);
    void Replace(std::size_t from, std::size_t to, const std::string& inserted);
    std::string Accepted(const std::string& entered, const std::string& rest) const;

    std::size_t SelectionBegin() const { return std::min(cursor, anchor); }
    std::size_t SelectionEnd() const { return std::max(cursor, anchor); }
    std::size_t Step(std::size_t from, int characters) const;
    std::size_t PlaceAt(Vector2 local) const;
    std::size_t PlaceAt(const Pointer& pointer) const;
    std::size_t EndOfLine(bool last) const;
    void MoveCursor(std::size_t place, bool selects);

    void Report(const Event<const std::string&>& event) const;
    void Show();
    void ShowCaret();
    Area AreaOnScreen() const;

    std::string text, original, composing;
    std::size_t cursor = 0, anchor = 0; // in bytes; the text between them is selected
    bool editing = false;
    TextRules rules;
    std::function<bool(char16_t)> filter;
    Ref<Text> label;
    Ref<Graphic> placeholder, caret;
    Vector2 shift; // how far the text is scrolled, if it is larger than the field
    double caretTime = 0;
    DeviceInput::EditedText told; // last value of `DeviceInput::TextEdited`, which is only raised for changes
    Connection presses, typing, keys, compositions, replacements;
};

} // namespace Engine
