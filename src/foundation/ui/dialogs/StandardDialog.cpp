#include "StandardDialog.h"

#include "engine/scene/World.h"
#include "foundation/logging/Log.h"
#include "foundation/ui/kit/Kit.h"

namespace Common {

using namespace Engine;

static Logger::ILog& log = Logger::LogManager::GetLogger("Common.DialogController");

void StandardDialog::Created() {
    auto answer = [this](std::function<void()> StandardDialog::*action) {
        return [this, action] {
            auto then = this->*action;
            Close();
            if (then)
                then();
        };
    };
    optionOne->Clicked.Add(this, answer(&StandardDialog::OnCloseClicked));
    optionTwo->Clicked.Add(this, answer(&StandardDialog::OnCancelClicked));
}

void StandardDialog::Close() {
    if (InputBlocker)
        InputBlocker->GetObject().Destroy();
    GetObject().Destroy();
}

namespace DialogController {

namespace {

Object* FindCanvas() {
    for (auto canvas : World::Current().FindAll<Canvas>(Inactive::Include))
        if (canvas->GetObject().Name() == "AudioRecorderCanvas")
            return &canvas->GetObject();
    log.Error("There is no canvas for dialogs");
    return nullptr;
}

Node DialogTemplate(StandardDialog& view) {
    using namespace Kit;
    constexpr Color text = Hex(0x676767), option = Hex(0x45A7DE);
    constexpr ButtonColors colors{Ink, Hex(0x000000), option};
    return Panel("StandardDialog", Placement{{0.1667f, 0.25f}, {0.8333f, 0.75f}, {0.5f, 0.5f}, {}, {}}, 32,
                 Node{"Eyelet", Anchored(Place::Top, 26, 26, 0, 21), Piece(13, Ink),
                      Node{"Hole", Sized(10, 10), Piece(5, Paper)}},
                 Node{"Title", Docked(Place::Top, 40, {28, 0, 28, 62}),
                      Text("", Heading(Place::Center), text) >> view.TitleText},
                 Node{"Body", Stretched({28, 110, 28, 112}), Text("", Sentence(Place::Top), text) >> view.BodyText},
                 Node{"Options", Docked(Place::Bottom, ButtonHeight, {28, 33, 28, 0}),
                      Row({.spacing = 12, .align = Place::Center}),
                      Node{"One", LayoutElement({.minimumWidth = 216, .minimumHeight = ButtonHeight}),
                           TextButton("Button", view.optionOne, view.OptionOneBtnText, Stretched(), colors)},
                      Node{"Two", LayoutElement({.minimumWidth = 216, .minimumHeight = ButtonHeight}),
                           TextButton("Button", view.optionTwo, view.OptionTwoBtnText, Stretched(), colors)}});
}

StandardDialog* Open(const std::string& title, const std::string& text, const std::string& optionOne,
                     const std::string& optionTwo) {
    auto canvas = FindCanvas();
    if (!canvas)
        return nullptr;
    canvas->SetActive(true);
    auto& dialog = Instantiate(DialogTemplate, *canvas);
    dialog.TitleText->SetText(title);
    dialog.BodyText->SetText(text);
    dialog.OptionOneBtnText->SetText(optionOne);
    dialog.OptionTwoBtnText->SetText(optionTwo);
    dialog.optionTwo->GetObject().Parent()->SetActive(!optionTwo.empty());
    return &dialog;
}

} // namespace

StandardDialog* DisplayYesNoOptionDialog(const std::string& title, const std::string& text,
                                         std::function<void()> onCloseCallback, std::function<void()> onCancelClicked) {
    auto dialog = Open(title, text, "Yes", "No");
    if (!dialog)
        return nullptr;
    dialog->OnCloseClicked = onCloseCallback;
    dialog->OnCancelClicked = std::move(onCancelClicked);
    dialog->InputBlocker = InputBlocker::Create(dialog->GetObject(), std::move(onCloseCallback));
    return dialog;
}

StandardDialog* DisplayCancelOptionDialog(const std::string& title, const std::string& text,
                                          bool inputBlockingOutsideDialog, std::function<void()> onCancelClicked) {
    auto dialog = Open(title, text, "Cancel", "");
    if (!dialog)
        return nullptr;
    dialog->OnCloseClicked = dialog->OnCancelClicked = onCancelClicked;
    if (inputBlockingOutsideDialog)
        dialog->InputBlocker = InputBlocker::Create(dialog->GetObject(), std::move(onCancelClicked));
    return dialog;
}

StandardDialog* CurrentPanel() {
    auto open = World::Current().FindAll<StandardDialog>();
    return open.empty() ? nullptr : open.back();
}

void CloseAllDialogs() {
    for (auto dialog : World::Current().FindAll<StandardDialog>())
        dialog->Close();
    if (auto canvas = FindCanvas())
        canvas->SetActive(false);
}

} // namespace DialogController

} // namespace Common
