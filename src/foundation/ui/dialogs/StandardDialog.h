#pragma once

#include "InputBlocker.h"
#include "foundation/ui/kit/Buttons.h"

namespace Common {

// A dialog with a title, a text, and one or two buttons.
class StandardDialog final : public Engine::Component {
public:
    Engine::Ref<Engine::Text> TitleText, BodyText;
    Engine::Ref<Kit::LabelButton> optionOne, optionTwo;
    Engine::Ref<Common::InputBlocker> InputBlocker;

    std::function<void()> OnCloseClicked, OnCancelClicked; // called after the dialog has closed

    void Created() override;
    void Close();
};

// Opens and closes dialogs. The scene must contain a canvas with the name "AudioRecorderCanvas" for them. Without this
// canvas, no dialog is shown, and the functions return null.
namespace DialogController {

// The button "Yes" calls `onCloseCallback`, and "No" calls `onCancelClicked`. A tap outside the dialog also calls
// `onCloseCallback`, but does not close the dialog.
StandardDialog* DisplayYesNoOptionDialog(const std::string& title, const std::string& text,
                                         std::function<void()> onCloseCallback, std::function<void()> onCancelClicked);
StandardDialog* DisplayCancelOptionDialog(const std::string& title, const std::string& text,
                                          bool inputBlockingOutsideDialog, std::function<void()> onCancelClicked);
// Returns the dialog on top, or null.
StandardDialog* CurrentPanel();
// Closes all dialogs and hides the canvas on which they are shown.
void CloseAllDialogs();

} // namespace DialogController

} // namespace Common
