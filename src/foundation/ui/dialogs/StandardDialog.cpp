/*
 * Builds dialogs with two buttons on a shared canvas. Open finds and activates the canvas, creates
 * the dialog from its template and fills in the texts. The display functions then set the
 * callbacks and, where wanted, an input blocker. A button closes the dialog before it runs its
 * callback.
 */
#include "StandardDialog.h"

#include "engine/scene/World.h"
#include "foundation/logging/Log.h"
#include "foundation/ui/kit/Kit.h"

namespace Common {

using namespace Engine;

static Logger::ILog& log = Logger::LogManager::GetLogger("Common.DialogController");

void StandardDialog::Created() {
    // Takes a pointer to the member instead of its value, so the handler reads the callback at the
    // time of the click. Callbacks that are assigned after Created therefore still work.
    auto answer = [this](std::function<void()> StandardDialog::*action) {
        return [this, action] {
            // Copied first, so that the call does not depend on a member of the dialog that Close
            // destroys.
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
    // The reference is empty if the dialog was opened without a blocker. Destroying the blocker
    // here removes it together with the dialog, instead of leaving that to the blocker's next
    // Update.
    if (InputBlocker)
        InputBlocker->GetObject().Destroy();
    GetObject().Destroy();
}

namespace DialogController {

namespace {

Object* FindCanvas() {
    // Inactive canvases are included because CloseAllDialogs switches this canvas off, and Open
    // must find it again.
    for (auto canvas : World::Current().FindAll<Canvas>(Inactive::Include))
        if (canvas->GetObject().Name() == "AudioRecorderCanvas")
            return &canvas->GetObject();
    log.Error("There is no canvas for dialogs");
    return nullptr;
}

// Describes the dialog's objects. Each >> binds a control to a field of the view, through which
// Open sets the texts and Created adds the click handlers.
Node DialogTemplate(StandardDialog& view) {
    using namespace Kit;
    constexpr Color text = Hex(0x676767);
    constexpr ButtonColors colors{Ink, Hex(0x000000), Hex(0x45A7DE)};
    auto option = [&](Ref<LabelButton>& button) {
        auto made = TextButton({}, colors);
        made.Get().Get<LayoutElement>().SetMinimumWidth(216);
        return std::move(made) >> button;
    };
    return Panel("StandardDialog", Placement{{0.1667f, 0.25f}, {0.8333f, 0.75f}, {0.5f, 0.5f}, {}, {}}, 32, Eyelet(),
                 Node{"Title", Docked(Place::Top, 40, {28, 0, 28, 62}),
                      Text("", Heading(Place::Center), text) >> view.TitleText},
                 Node{"Body", Stretched({28, 110, 28, 112}), Text("", Sentence(Place::Top), text) >> view.BodyText},
                 Node{"Options", Docked(Place::Bottom, ButtonHeight, {28, 33, 28, 0}),
                      Row({.spacing = 12, .align = Place::Center}), option(view.optionOne), option(view.optionTwo)});
}

StandardDialog* Open(const std::string& title, const std::string& text, const std::string& optionOne,
                     const std::string& optionTwo) {
    auto canvas = FindCanvas();
    if (!canvas)
        return nullptr;
    // The canvas may still be off after CloseAllDialogs, and a dialog on an inactive canvas would
    // not appear.
    canvas->SetActive(true);
    auto& dialog = Instantiate(DialogTemplate, *canvas);
    dialog.TitleText->SetText(title);
    dialog.BodyText->SetText(text);
    dialog.optionOne->SetText(optionOne);
    dialog.optionTwo->SetText(optionTwo);
    return &dialog;
}

} // namespace

StandardDialog* DisplayYesNoOptionDialog(const std::string& title, const std::string& text,
                                         std::function<void()> onCloseCallback, std::function<void()> onCancelClicked) {
    auto dialog = Open(title, text, "Yes", "No");
    if (!dialog)
        return nullptr;
    // Copied, not moved, because the blocker below needs the same callback.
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
    // Both buttons get the same callback, so it does not matter which one is clicked.
    dialog->OnCloseClicked = dialog->OnCancelClicked = onCancelClicked;
    // Without a blocker the reference stays empty, which Close allows for.
    if (inputBlockingOutsideDialog)
        dialog->InputBlocker = InputBlocker::Create(dialog->GetObject(), std::move(onCancelClicked));
    return dialog;
}

StandardDialog* CurrentPanel() {
    auto open = World::Current().FindAll<StandardDialog>();
    // Calling back on an empty vector is undefined, hence the check. Among several dialogs, the
    // last one that FindAll lists is returned.
    return open.empty() ? nullptr : open.back();
}

void CloseAllDialogs() {
    // Closes the dialogs before switching off the canvas, because this search, unlike the one in
    // FindCanvas, does not ask for inactive objects. Close runs no callbacks, so no dialog counts
    // as answered.
    for (auto dialog : World::Current().FindAll<StandardDialog>())
        dialog->Close();
    if (auto canvas = FindCanvas())
        canvas->SetActive(false);
}

} // namespace DialogController

} // namespace Common
