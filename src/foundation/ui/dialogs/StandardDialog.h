#pragma once

#include "InputBlocker.h"
#include "foundation/ui/kit/Buttons.h"

namespace Common {

// A title, a text, and one or two answers.
class StandardDialog final : public Engine::Component {
public:
    Engine::Ref<Engine::Text> TitleText, BodyText;
    Engine::Ref<Kit::LabelButton> optionOne, optionTwo;
    Engine::Ref<Common::InputBlocker> InputBlocker;

    std::function<void()> OnCloseClicked, OnCancelClicked; // after it has closed

    void Created() override;
    void Close();
};

// Dialogs lie on the scene's canvas "AudioRecorderCanvas". Without one there are none.
namespace DialogController {

// Touching what lies behind it means yes; the dialog stays until it is answered.
StandardDialog* DisplayYesNoOptionDialog(const std::string& title, const std::string& text,
                                         std::function<void()> onCloseCallback, std::function<void()> onCancelClicked);
StandardDialog* DisplayCancelOptionDialog(const std::string& title, const std::string& text,
                                          bool inputBlockingOutsideDialog, std::function<void()> onCancelClicked);
// The one on top, or none.
StandardDialog* CurrentPanel();
// And hides their canvas.
void CloseAllDialogs();

} // namespace DialogController

} // namespace Common
