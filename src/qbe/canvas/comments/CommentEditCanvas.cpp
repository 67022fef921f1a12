#include "CommentEditCanvas.h"

#include "engine/scene/World.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/canvas/Interactions.h"
#include "qbe/model/Block.h"

namespace Programming {

using namespace Engine;

namespace {

constexpr float lineHeight = 27;
// Around the text.
constexpr Margins inField{20, 15, 20, 14}, inWindow{28, 101, 28, 90};

Node CommentEditTemplate(CommentEditCanvas& dialog) {
    using namespace Common::Kit;
    return {"Comment", OnScreen(Layer::Dialog, 584), Node{"Behind", Stretched(), Image({.color = Behind})},
            Panel("Window", Anchored(Place::Top, 560, 0, 0, 20), 32, Eyelet(), CloseDisc(dialog.cancelButton),
                  Node{"Input", Stretched(inWindow), Piece(16, Field), ClipRectangle(),
                       TextField({.manyLines = true}) >> dialog.inputField,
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
    dialog.FitText();
    dialog.inputField->BeginEditing();
    if (text == CommentBlock::DEFAULT_COMMENT)
        dialog.inputField->SelectAll();
    return dialog;
}

void CommentEditCanvas::Created() {
    inputField->Changed.Add(this, [this](auto&) { FitText(); });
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

void CommentEditCanvas::FitText() {
    const float around = inField.Vertical() + inWindow.Vertical();
    // A keyboard takes the rest of the screen. A longer text moves in its field.
    float highestText = Common::PlatformUtil::ScreenHeight() * 0.56f - around;
    float height = std::clamp(inputText->PreferredHeight(), lineHeight, highestText);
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
