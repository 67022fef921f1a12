/*
 * Asks a multiplication question before it runs a protected action. `Request` builds the dialog
 * under the persistent object, and `Ask` fills in the question and connects the controls. Any
 * submitted answer destroys the dialog, but only the right product runs the callback, and only
 * while the owner still exists. The shared `gate` reference limits this to one dialog at a time.
 */
#include "ParentalGate.h"

#include "engine/core/Numbers.h"
#include "engine/scene/World.h"
#include "engine/services/System.h"
#include "engine/ui/controls/TextField.h"
#include "foundation/ui/kit/Kit.h"

#include <random>

namespace Kinetra::ParentalGate {

using namespace Engine;
using namespace Common::Kit;

namespace {

class GateView final : public Component {
public:
    Ref<Button> closeButton, confirmButton;
    Ref<Text> question;
    Ref<TextField> answer;

    void Ask(const Trackable& newOwner, std::function<void()> newCallback) {
        // Keeps the owner's life record instead of the owner, so that `gone` can still be read
        // after the owner was destroyed.
        owner = newOwner.GetLife();
        onAccessGranted = std::move(newCallback);
        static std::mt19937 random(std::random_device{}());
        // Both ends are included, so products range from 9 to 81 and fit into the three digits
        // that the field accepts.
        std::uniform_int_distribution factor(3, 9);
        int a = factor(random), b = factor(random);
        question->SetText(std::to_string(a) + " × " + std::to_string(b));
        // For 7 × 8 the handler keeps 56. Entering 56 runs the callback, while 54 just closes the
        // dialog, and the next request asks a new question.
        answer->Submitted.Add(this, [this, product = a * b](const std::string& text) {
            GetObject().Destroy();
            if (ParseInteger(text) == product && !owner->gone)
                onAccessGranted();
        });
        // Sends the text through the same event as the return key, so that both ways share one
        // check.
        confirmButton->Clicked.Add(this, [this] { answer->Submitted(answer->GetText()); });
        closeButton->Clicked.Add(this, [this] { GetObject().Destroy(); });
        // Restarts editing whenever it ends, so that the user can always type the answer without tapping the field.
        answer->Ended.Add(this, [this](auto&) { answer->BeginEditing(); });
        answer->BeginEditing();
    }

private:
    std::shared_ptr<const Trackable::Life> owner;
    std::function<void()> onAccessGranted;
};

Node GateTemplate(GateView& view) {
    Node gate =
        Dialog("Parental gate", {563, 608}, view.closeButton, Words("kinetra/ForGrownUps", Title(Place::Center)),
               Node{"Sum", EqualRow(), Words(view.question, Title(Place::Center), SoftInk),
                    Node{"Answer", LayoutElement({.minimumHeight = ButtonHeight}), Piece(16, Field),
                         TextField({.limit = 3, .digits = true}) >> view.answer, TypingLine(16) >> view.answer->mark,
                         Node{"Written", Stretched({16, 0, 16, 0}), Text("", Heading(Place::Center), Ink)}},
                    // This button is needed because some on-screen keyboards for numbers have no return key.
                    TextButton("kinetra/Ok", MainAction) >> view.confirmButton});
    gate.Get().Get<Canvas>().SetSortingOrder(int(Layer::Notification) + 500);
    return gate;
}

Ref<GateView> gate;

} // namespace

void Request(const Trackable& owner, std::function<void()> onAccessGranted) {
    // While a dialog is open, a further request is dropped and its callback is never called.
    if (gate)
        return;
    gate = Instantiate(GateTemplate, World::Current().Persistent());
    gate->Ask(owner, std::move(onAccessGranted));
}

bool IsOpen() {
    return bool(gate);
}

void Links::PointerClick(Pointer& pointer) {
    // The tapped text is the owner, so the link is not opened if the text disappears before the
    // answer. The link is copied because the callback runs later.
    if (auto link = GetObject().Get<Text>().LinkAt(pointer.position); !link.empty())
        Request(*this, [link] { System::Current().OpenLink(link); });
}

} // namespace Kinetra::ParentalGate
