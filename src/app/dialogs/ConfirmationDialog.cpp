/*
 * Shows a question with two answers and reports the choice as a bool. The template builds the
 * nodes and fills the references of the view, the view turns button clicks into its two events,
 * and the control fills in the texts and passes the answer to the callback once the dialog is
 * disposed of.
 */
#include "ConfirmationDialog.h"

#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

void ConfirmationDialogPresentation::Created() {
    confirmButton->Clicked.Add(this, [this] { ConfirmButtonClicked(); });
    // The cancel button is converted to a plain `Button` reference, because both elements of the
    // list must have the same type.
    for (auto& button : {closeButton, Ref<Button>(*cancelButton)})
        button->Clicked.Add(this, [this] { CancelButtonClicked(); });
}

void ConfirmationDialogPresentation::SetHeader(const std::string& text) {
    headerText->SetText(text);
    headerText->GetObject().SetActive(!text.empty());
}

void ConfirmationDialogPresentation::SetFlavorSprite(SpritePtr sprite) {
    // Tests the sprite before the next line moves it away. Phones show no picture.
    bodyImage->GetObject().SetActive(sprite && !Common::PlatformUtil::IsPhone());
    bodyImage->SetSprite(std::move(sprite));
}

void ConfirmationDialogPresentation::SetBodyText(const std::string& text) {
    bodyText->SetText(text);
    scrollRect->SetVerticalPosition(1);
}

Node ConfirmationDialogTemplate(ConfirmationDialogPresentation& view) {
    auto title = Title(Place::Center);
    title.wrap = true;
    return Dialog("Confirmation", {563, 608}, view.closeButton, Words(view.headerText, title),
                  Scrolling(view.scrollRect, {.spacing = 16},
                            Node{"Picture", LayoutElement({.preferredHeight = 264}), Hidden,
                                 Image({.keepsAspect = true, .receivesPointer = false}) >> view.bodyImage},
                            Words(view.bodyText, Sentence(Place::Top), SoftInk)),
                  Answers(TextButton() >> view.cancelButton, TextButton({}, MainAction) >> view.confirmButton));
}

void ConfirmationDialogControl::Start() {
    auto& view = View();
    view.SetHeader(question.Header);
    view.SetFlavorSprite(question.BodySprite);
    view.SetBodyText(question.BodyText);
    view.confirmButton->SetText(question.Yes);
    view.cancelButton->SetText(question.No);
    view.ConfirmButtonClicked.Add(this, [this] { Answer(true); });
    view.CancelButtonClicked.Add(this, [this] { Answer(false); });
    PushWayBack([this] { Answer(false); });
}

void ConfirmationDialogControl::Answer(bool yes) {
    // Ignores further answers once the dialog is leaving, such as a second tap. The callback is
    // copied into the lambda, so it doesn't depend on this control still existing.
    if (!IsLeaving())
        DisposeAsync([response = question.Response, yes] {
            if (response)
                response(yes);
        });
}

} // namespace Kinetra
