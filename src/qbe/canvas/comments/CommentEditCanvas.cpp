#include "CommentEditCanvas.h"

#include "engine/scene/World.h"
#include "engine/services/Screen.h"
#include "engine/ui/Pointers.h"
#include "foundation/ui/kit/Kit.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/model/Block.h"

namespace Programming {

using namespace Engine;

namespace {

constexpr float lineHeight = 27, margin = 20;
// The margins between the text and its field, and between the field and the window.
constexpr Margins inField{20, 15, 20, 14}, inWindow{28, 101, 28, 90};

Node CommentEditTemplate(CommentEditCanvas& dialog) {
    using namespace Common::Kit;
    return {"Comment", OnScreen(Layer::Dialog, 584), Node{"Behind", Stretched(), Image({.color = Behind})},
            Panel("Window", Anchored(Place::Top, 560, 0, 0, margin), 32, Eyelet(), CloseDisc(dialog.cancelButton),
                  Node{"Input", Stretched(inWindow), Piece(16, Field), ClipRectangle(),
                       TextField({.manyLines = true}) >> dialog.inputField, TypingLine(16) >> dialog.inputField->mark,
                       Node{"Text", Stretched(inField),
                            Text("", {.size = 22, .align = Place::TopLeft}, Ink) >> dialog.inputText}},
                  DiscButton("ui/icons/trash.svg", 56, dialog.deleteButton, Anchored(Place::BottomLeft, 56, 56, 28, 24),
                             Deleting),
                  DiscButton("ui/icons/check.svg", 56, dialog.confirmButton,
                             Anchored(Place::BottomRight, 200, 56, 28, 24), MainAction)) >>
                dialog.window};
}

} // namespace

CommentEditCanvas& CommentEditCanvas::ShowDialog(const std::string& text, Completion onCompletion,
                                                 std::function<void()> onDelete) {
    auto& dialog = Instantiate(CommentEditTemplate, World::Current().Scene());
    dialog.initialText = text;
    dialog.onCompletion = std::move(onCompletion);
    dialog.onDelete = std::move(onDelete);
    dialog.inputField->SetText(text);
    dialog.inputField->BeginEditing();
    if (text == CommentBlock::DEFAULT_COMMENT)
        dialog.inputField->SelectAll();
    return dialog;
}

void CommentEditCanvas::Created() {
    confirmButton->Clicked.Add(this, [this] { Confirm(); });
    cancelButton->Clicked.Add(this, [this] { Complete(initialText); });
    deleteButton->Clicked.Add(this, [this] { Close(onDelete); });
}

void CommentEditCanvas::Complete(const std::string& text) {
    Close([this, text] { onCompletion(text); });
}

void CommentEditCanvas::Close(const std::function<void()>& answer) {
    GetObject().Destroy();
    InteractionLifespan::SetInteraction(nullptr);
    answer();
}

void CommentEditCanvas::LateUpdate() {
    // Keeps the size of the window while a finger presses it. Pressing a button closes the on-screen keyboard, and a
    // resized window would move the button away from the finger.
    if (Pointers::IsHeld(*window))
        return;
    const float around = inField.Vertical() + inWindow.Vertical();
    auto& screen = Screen::Current();
    float room = (screen.size.y - screen.keyboard.Max().y) / Rect().WorldScale().y - 2 * margin;
    // If the text needs more height than there is on the screen, it scrolls in its field.
    float height = std::clamp(inputText->PreferredHeight(), lineHeight, std::max(lineHeight, room - around));
    window->Rect().SetSizeDelta({window->Rect().SizeDelta().x, height + around});
}

void CommentEditInteraction::BeginLifespan() {
    editor = CommentEditCanvas::ShowDialog(initialText, onComplete, onDelete);
}

void CommentEditInteraction::EndLifespan() {
    if (editor)
        editor->Confirm();
}

} // namespace Programming
