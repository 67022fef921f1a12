#pragma once

#include "app/agents/Control.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

// A question, and the callback for the answer. If `Yes` or `No` is empty, its button is hidden.
struct ConfirmationEventArgs {
    std::string Header{};
    Engine::SpritePtr BodySprite{};
    std::string BodyText{}, Yes{}, No{};
    std::function<void(bool)> Response{};
};

class ConfirmationDialogPresentation final : public Presentation {
public:
    Engine::Ref<Engine::ScrollView> scrollRect;
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Common::Kit::LabelButton> confirmButton, cancelButton;
    Engine::Ref<Engine::Text> headerText, bodyText;
    Engine::Ref<Engine::Image> bodyImage;

    Engine::Event<> ConfirmButtonClicked, CancelButtonClicked;

    void Created() override;
    void SetHeader(const std::string& text);
    void SetFlavorSprite(Engine::SpritePtr sprite);
    void SetBodyText(const std::string& text);
};
Engine::Node ConfirmationDialogTemplate(ConfirmationDialogPresentation& view);

// Asks a yes-or-no question. Closing the dialog, also with the back key, means no. For new questions, use `Ask` in
// `NotificationViews.h`.
class ConfirmationDialogControl final : public Control<ConfirmationDialogPresentation, ConfirmationEventArgs> {
public:
    explicit ConfirmationDialogControl(ConfirmationEventArgs newQuestion) : question(std::move(newQuestion)) {}
    void Start() override;

private:
    void Answer(bool yes);

    ConfirmationEventArgs question;
};

} // namespace Kinetra
