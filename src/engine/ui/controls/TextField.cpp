#include "TextField.h"

#include "engine/core/Clock.h"
#include "engine/core/FrameLoop.h"
#include "engine/core/Text.h"
#include "engine/services/Clipboard.h"
#include "engine/ui/Keyboard.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointers.h"

namespace Engine {

namespace {

constexpr Color selectionColor{0.35f, 0.65f, 1, 0.5f};

Ref<TextField> edited;

bool Continues(char byte) {
    return (byte & 0xC0) == 0x80;
}

// Draws the cursor or, if text is selected, the background of the selected text.
struct Caret : Graphic {
    std::vector<Area> areas;

    void Build(Mesh& mesh) override {
        for (Area area : areas) {
            auto first = static_cast<std::uint16_t>(mesh.vertices.size());
            Vector2 min = area.Min(), max = area.Max();
            for (Vector2 corner : {min, Vector2{min.x, max.y}, max, Vector2{max.x, min.y}})
                mesh.vertices.push_back({corner, {}, {}});
            for (int index : {0, 1, 2, 0, 2, 3})
                mesh.indices.push_back(static_cast<std::uint16_t>(first + index));
        }
    }
};

} // namespace

TextField* TextField::Edited() {
    return edited.Get();
}

void TextField::SetText(std::string newText, Notify notify) {
    if (rules.limit > 0)
        newText = Utf16Prefix(newText, rules.limit);
    if (text == newText)
        return;
    text = std::move(newText);
    composing.clear();
    cursor = anchor = text.size();
    Show();
    if (notify == Notify::Yes)
        Report(Changed);
}

// Passes a copy of the text to the handlers, because a handler may change the text before the next one is called.
void TextField::Report(const Event<const std::string&>& event) const {
    event(std::string(text));
}

void TextField::SetLabel(Text* newLabel) {
    label = newLabel;
    Show();
}

void TextField::SetPlaceholder(Graphic* graphic) {
    placeholder = graphic;
    Show();
}

void TextField::BeginEditing() {
    if (editing)
        return DeviceInput::Current().TextEditing(true, AreaOnScreen());
    if (!CanInteract())
        return;
    if (edited)
        edited->EndEditing();
    // Stops here if a handler of `Ended` has begun to edit another field, or has destroyed or disabled this field.
    if (edited || IsGone() || !CanInteract())
        return;
    edited = this;
    editing = true;
    original = text;
    told = {};
    cursor = text.size();
    anchor = rules.manyLines ? cursor : 0;

    // The device can report typing between two frames. `later` handles the typing at the beginning of the next frame.
    auto& device = DeviceInput::Current();
    auto later = [this](auto action) {
        FrameLoop::Current().Post(IfExists(this, [this, action] {
            if (editing)
                action(*this);
        }));
    };
    typing = device.TextEntered.Connect(
        this, [later](const std::string& entered) { later([entered](TextField& field) { field.Type(entered); }); });
    compositions = device.TextComposing.Connect(
        this, [later](const std::string& entered) { later([entered](TextField& field) { field.Compose(entered); }); });
    replacements = device.TextReplacing.Connect(
        this, [later](int first, int count) { later([=](TextField& field) { field.SelectTyped(first, count); }); });
    keys = device.KeyTyped.Connect(this, [later](Key key, bool shift, bool command) {
        later([=](TextField& field) { field.Press(key, shift, command); });
    });
    presses = Pointers::Pressing().Connect(this, [this](Pointer& pointer) {
        if (!pointer.under || !pointer.under->IsBelow(GetObject()))
            EndEditing();
    });

    Show();
    device.TextEditing(true, AreaOnScreen());
    Begun();
}

void TextField::EndEditing() {
    KeepComposing();
    if (!editing)
        return;
    editing = false;
    // Leaves text input on if the user is already editing another field. This is possible if this field was destroyed,
    // because this function is then called a little later.
    bool isLast = !edited || edited == this;
    if (isLast)
        edited.Reset();
    typing.End();
    compositions.End();
    replacements.End();
    keys.End();
    presses.End();
    cursor = anchor = 0;
    Show();
    if (isLast)
        DeviceInput::Current().TextEditing(false, {});
    // A destroyed field does not raise `Ended`, because the objects that handle this event may be gone, too.
    if (!IsGone())
        Report(Ended);
}

void TextField::SelectAll() {
    anchor = 0;
    MoveCursor(text.size(), true);
}

void TextField::Created() {
    auto texts = GetObject().FindAllInChildren<Text>(Inactive::Include);
    if (label || texts.empty())
        return;
    label = texts[0];
    if (!placeholder && texts.size() > 1)
        placeholder = texts[1];
    // The text that the template gave the label becomes the initial text.
    if (text.empty())
        text = label->GetText();
}

void TextField::Enabled() {
    Selectable::Enabled();
    editing = false; // a copy of a field that is being edited is not being edited itself
    composing.clear();
    Show();
}

void TextField::Disabled() {
    EndEditing();
}

void TextField::Update() {
    Selectable::Update();
    if (editing && caret && cursor == anchor)
        caret->SetStateColor(Color().WithAlpha(std::fmod(Time().UnscaledTime() - caretTime, 1.0) < 0.5 ? 1 : 0));
    if (!editing)
        return;
    DeviceInput::EditedText now{text, cursor, anchor, AreaOnScreen(), rules.digits};
    if (told != now)
        DeviceInput::Current().TextEdited(told = std::move(now));
}

void TextField::PointerDown(Pointer& pointer) {
    Selectable::PointerDown(pointer);
    if (!editing || !pointer.IsPrimary())
        return;
    // A double tap selects a name, but not a long text, because the next letter would replace it all.
    if (pointer.clickCount == 2 && !rules.manyLines)
        SelectAll();
    else
        MoveCursor(PlaceAt(pointer), false);
}

void TextField::PotentialDrag(Pointer& pointer) {
    if (editing)
        return;
    // Passes the drag on to the parents, so that a list can also be scrolled by touching the fields in it.
    pointer.dragTarget = FindHandler<IBeginDrag, IDrag, IEndDrag>(GetObject().Parent());
    Send(pointer.dragTarget.Get(), &IPotentialDrag::PotentialDrag, pointer);
}

void TextField::Drag(Pointer& pointer) {
    if (editing && pointer.IsPrimary())
        MoveCursor(PlaceAt(pointer), true);
}

void TextField::Type(const std::string& entered) {
    composing.clear();
    Replace(SelectionBegin(), SelectionEnd(), entered);
}

void TextField::Compose(const std::string& newComposing) {
    if (cursor != anchor && !newComposing.empty())
        Replace(SelectionBegin(), SelectionEnd(), {});
    composing = newComposing;
    Show();
}

void TextField::SelectTyped(int first, int count) {
    composing.clear();
    if (cursor != anchor)
        Replace(SelectionBegin(), SelectionEnd(), {});
    // Some input methods pass the largest possible numbers to replace the whole text. 64 bits prevent an overflow.
    std::int64_t from =
        std::max<std::int64_t>(0, static_cast<std::int64_t>(Utf16Length(text.substr(0, cursor))) + first);
    anchor = Utf16Prefix(text, from).size();
    cursor = Utf16Prefix(text, from + std::max(0, count)).size();
}

// Keeps the unfinished text of the input method, as if it had been typed.
void TextField::KeepComposing() {
    if (editing && !IsGone() && !composing.empty())
        Type(std::exchange(composing, {}));
}

void TextField::Press(Key key, bool selects, bool command) {
    std::size_t from = SelectionBegin(), to = SelectionEnd();
    bool selected = from != to;
    if (command) {
        if (key == Key::A) {
            SelectAll();
        } else if (key == Key::V) {
            Type(Clipboard::Current().GetText());
        } else if (selected && (key == Key::C || key == Key::X)) {
            Clipboard::Current().SetText(text.substr(from, to - from));
            if (key == Key::X)
                Replace(from, to, {});
        }
        return;
    }
    switch (key) {
    case Key::Backspace:
        return Replace(selected ? from : Step(from, -1), to, {});
    case Key::Delete:
        return Replace(from, selected ? to : Step(to, 1), {});
    case Key::Left:
        return MoveCursor(selected && !selects ? from : Step(cursor, -1), selects);
    case Key::Right:
        return MoveCursor(selected && !selects ? to : Step(cursor, 1), selects);
    case Key::Home:
        return MoveCursor(EndOfLine(false), selects);
    case Key::End:
        return MoveCursor(EndOfLine(true), selects);
    case Key::Up:
    case Key::Down:
        if (rules.manyLines && label) {
            auto shaped = label->Shaped();
            Vector2 place = shaped->cursorPlaces[std::min(cursor, shaped->cursorPlaces.size() - 1)];
            float way = key == Key::Up ? 1.5f : -0.5f;
            MoveCursor(PlaceAt(label->Origin() + place + Vector2{0, way * shaped->lineHeight}), selects);
        }
        return;
    case Key::Return:
    case Key::KeypadEnter:
        if (rules.manyLines)
            return Type("\n");
        KeepComposing();
        Report(Submitted);
        return EndEditing();
    case Key::Escape:
        Keyboard::Swallow(key); // otherwise this key press would also navigate back
        composing.clear();
        SetText(original);
        return EndEditing();
    default:
        return;
    }
}

void TextField::Replace(std::size_t from, std::size_t to, const std::string& inserted) {
    std::string rest = text.substr(0, from) + text.substr(to);
    std::string accepted = Accepted(inserted, rest);
    rest.insert(from, accepted);
    bool changes = text != rest;
    text = std::move(rest);
    cursor = anchor = from + accepted.size();
    Show();
    if (changes)
        Report(Changed);
}

std::string TextField::Accepted(const std::string& entered, const std::string& rest) const {
    std::string valid = ValidUtf8(entered), accepted;
    std::size_t length = Utf16Length(rest), bytes = rest.size();
    for (std::size_t begin = 0, end; begin < valid.size(); begin = end) {
        end = begin + 1;
        while (end < valid.size() && Continues(valid[end]))
            ++end;
        std::string character = valid.substr(begin, end - begin);
        bool control = static_cast<unsigned char>(character[0]) < ' ' || character[0] == 127;
        if (control && !(rules.manyLines && character == "\n"))
            continue;
        if (rules.digits && (character < "0" || character > "9"))
            continue;
        std::u16string units = ToUtf16(character);
        if (filter && !std::ranges::all_of(units, filter))
            continue;
        length += units.size();
        bytes += character.size();
        if ((rules.limit > 0 && length > rules.limit) || (rules.byteLimit > 0 && bytes > rules.byteLimit))
            break;
        accepted += character;
    }
    return accepted;
}

std::size_t TextField::Step(std::size_t from, int characters) const {
    std::size_t place = from;
    do {
        if (characters < 0 ? place == 0 : place >= text.size())
            return place;
        place += characters;
    } while (place < text.size() && Continues(text[place]));
    return place;
}

std::size_t TextField::PlaceAt(const Pointer& pointer) const {
    return label ? PlaceAt(PixelsToLocal(label->GetObject(), pointer.position)) : 0;
}

// Finds the line of text that is nearest to the point `local`, and returns the nearest cursor position in this line.
std::size_t TextField::PlaceAt(Vector2 local) const {
    auto shaped = label->Shaped();
    Vector2 point = local - label->Origin();
    std::size_t best = 0;
    std::pair<float, float> least{INFINITY, INFINITY};
    for (std::size_t i = 0; i <= text.size() && i < shaped->cursorPlaces.size(); ++i) {
        if (i < text.size() && Continues(text[i]))
            continue;
        Vector2 place = shaped->cursorPlaces[i];
        float above = point.y - (place.y + shaped->lineHeight), below = place.y - point.y;
        std::pair distance{std::max({above, below, 0.0f}), std::abs(point.x - place.x)};
        // Positions within an emoji or an accented letter are the same as the one behind it, which comes last.
        if (distance <= least) {
            least = distance;
            best = i;
        }
    }
    return best;
}

std::size_t TextField::EndOfLine(bool last) const {
    if (!rules.manyLines || !label)
        return last ? text.size() : 0;
    auto& places = label->Shaped()->cursorPlaces;
    std::size_t place = cursor;
    while (last ? place < text.size() : place > 0) {
        std::size_t next = Step(place, last ? 1 : -1);
        if (places.at(next).y != places.at(cursor).y)
            break;
        place = next;
    }
    return place;
}

void TextField::MoveCursor(std::size_t place, bool selects) {
    cursor = place;
    if (!selects)
        anchor = place;
    Show();
}

void TextField::Show() {
    std::string shown = text;
    shown.insert(cursor, composing);
    if (placeholder)
        placeholder->SetEnabled(shown.empty());
    if (mark)
        mark->SetActive(editing);
    if (!label)
        return;
    TextStyle style = label->Style();
    style.rich = false;
    style.wrap = rules.manyLines;
    style.edited = true;
    label->SetStyle(style);
    label->SetText(shown);
    ShowCaret();
}

void TextField::ShowCaret() {
    if (!label || (!editing && !caret))
        return;
    Object& lettering = label->GetObject();
    if (!caret) {
        Object& object = lettering.Parent()->AddChild("Text Input Caret");
        object.Add<LayoutElement>(LayoutSizes{.ignored = true});
        caret = object.Add<Caret>();
        caret->SetReceivesPointer(false);
        object.SetSiblingIndex(lettering.SiblingIndex());
    }
    caret->SetEnabled(editing);
    caretTime = Time().UnscaledTime();
    caret->SetStateColor({});
    caret->SetColor(cursor == anchor ? label->GetColor() : selectionColor);

    auto shaped = label->Shaped();
    auto& places = shaped->cursorPlaces;
    Vector2 origin = label->Origin();
    auto& areas = static_cast<Caret&>(*caret).areas;
    areas.clear();
    std::size_t at = std::min(cursor + composing.size(), places.size() - 1);
    float width = std::max(2.0f, shaped->lineHeight / 16), left = origin.x + places[at].x;
    if (cursor == anchor)
        areas.push_back({left - width / 2, origin.y + places[at].y, width, shaped->lineHeight});
    for (std::size_t i = SelectionBegin(); i < SelectionEnd() && i + 1 < places.size(); ++i) {
        Vector2 from = places[i], to = places[i + 1];
        if (from.y == to.y && from.x != to.x)
            areas.push_back(
                {origin.x + std::min(from.x, to.x), origin.y + from.y, std::abs(to.x - from.x), shaped->lineHeight});
    }
    caret->Rebuild();

    // Scrolls a long text so that the cursor is visible.
    Area area = lettering.Rect().LocalArea();
    float low = origin.y + places[at].y, high = low + shaped->lineHeight;
    Vector2 newShift;
    if (editing && !rules.manyLines && shaped->size.x > area.width) {
        // Fills the field up to its right edge. Otherwise it could look empty after the end of a long text was deleted.
        float filled = area.x + area.width - (origin.x + shaped->size.x);
        newShift.x = std::clamp(std::max(shift.x, filled), area.x - left, area.x + area.width - left);
    }
    if (editing && rules.manyLines && shaped->size.y > area.height && area.height > shaped->lineHeight)
        newShift.y =
            std::clamp(std::min(shift.y, shaped->size.y - area.height), area.y - low, area.y + area.height - high);
    auto& place = lettering.Rect();
    place.SetAnchoredPosition(place.AnchoredPosition() + newShift - std::exchange(shift, newShift));
    auto& follower = caret->Rect();
    follower.SetAnchors(place.AnchorMin(), place.AnchorMax());
    follower.SetPivot(place.Pivot());
    follower.SetSizeDelta(place.SizeDelta());
    follower.SetAnchoredPosition(place.AnchoredPosition());
}

Area TextField::AreaOnScreen() const {
    auto canvas = GetObject().FindInParents<Canvas>();
    auto camera = canvas ? canvas->GetCamera() : nullptr;
    Area area = Rect().WorldArea();
    if (!camera)
        return area;
    Vector2 min = camera->ToPixels(area.Min()), size = camera->ToPixels(area.Max()) - min;
    return {min.x, min.y, size.x, size.y};
}

} // namespace Engine
