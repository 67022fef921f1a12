#pragma once

#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/TextField.h"

namespace Programming {

// The dialog in which a comment is written. It grows with the text as far as there is room.
class CommentEditCanvas final : public Engine::Component {
public:
    using Completion = std::function<void(const std::string&)>;

    // `onCompletion` gets the new text, or the old one if the user cancels.
    static CommentEditCanvas& ShowDialog(const std::string& text, Completion onCompletion,
                                         std::function<void()> onDelete);
    void Confirm() { Complete(inputField->GetText()); }

    Engine::Ref<Engine::TextField> inputField;
    Engine::Ref<Engine::Text> inputText;
    Engine::Ref<Engine::Button> confirmButton, cancelButton, deleteButton;
    Engine::Ref<Engine::Object> window;

    void Created() override;
    void LateUpdate() override;

private:
    void Complete(const std::string& text);
    void Close(const std::function<void()>& answer);

    std::string initialText;
    Completion onCompletion;
    std::function<void()> onDelete;
};

} // namespace Programming
