#pragma once

#include "app/agents/Control.h"
#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

// A question, and who hears the answer. An answer without words has no button.
struct ConfirmationEventArgs {
    std::string Header{};
    Engine::SpritePtr BodySprite{}; // or none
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

// Yes or no. Closing it, also by the back key, means no. New questions are asked by `Ask`, see `NotificationViews.h`.
class ConfirmationDialogControl final : public Control<ConfirmationDialogPresentation, ConfirmationEventArgs> {
public:
    explicit ConfirmationDialogControl(ConfirmationEventArgs newQuestion) : question(std::move(newQuestion)) {}
    void Start() override;

private:
    void Answer(bool yes);

    ConfirmationEventArgs question;
};

} // namespace Kinetra
