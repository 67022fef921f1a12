#pragma once

#include "Selectable.h"
#include "engine/services/Input.h"
#include "engine/ui/Text.h"

#include <functional>

namespace Engine {

struct TextRules {
    std::size_t limit = 0;     // in UTF-16 units; 0 is none
    std::size_t byteLimit = 0; // of what is typed
    bool manyLines = false;
    bool digits = false; // nothing else is accepted
};

// A text that can be edited: tap, type, select, copy and paste. Only one field is edited at a time; a press elsewhere
// ends it. Unless it is told others, the first text below it shows what is written, and a second one is seen in its
// place while there is nothing.
class TextField : public Selectable, public IPotentialDrag, public IDrag {
public:
    explicit TextField(TextRules newRules = {}) : rules(newRules) {}

    // The one that is edited, if any.
    static TextField* Edited();

    Ref<Object> mark; // seen while it is edited

    Event<const std::string&> Changed;
    Event<const std::string&> Submitted; // by the return key, before the end
    Event<> Begun;
    Event<const std::string&> Ended;

    const std::string& GetText() const { return text; }
    void SetText(std::string newText, Notify notify = Notify::Yes);

    void SetLabel(Text* newLabel);
    void SetPlaceholder(Graphic* graphic);

    void SetRules(TextRules newRules) { rules = newRules; }
    // Asked for each UTF-16 unit that is typed or pasted, in turn; a character with a refused one is left out.
    void SetFilter(std::function<bool(char16_t)> newFilter) { filter = std::move(newFilter); }

    bool IsEditing() const { return editing; }
    void BeginEditing();
    void EndEditing();
    // What is typed next takes its place.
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
    std::size_t cursor = 0, anchor = 0; // in bytes; what lies between them is selected
    bool editing = false;
    TextRules rules;
    std::function<bool(char16_t)> filter;
    Ref<Text> label;
    Ref<Graphic> placeholder, caret;
    Vector2 shift; // of a line that is longer than the field, or lines that are higher
    double caretTime = 0;
    DeviceInput::EditedText told; // to the device
    Connection presses, typing, keys, compositions, replacements;
};

} // namespace Engine
