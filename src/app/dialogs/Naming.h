#pragma once

#include "app/agents/Control.h"
#include "engine/ui/controls/TextField.h"
#include "foundation/ui/kit/LivelyButtons.h"
#include "foundation/util/TextValidator.h"

namespace Kinetra {

struct NamingOptions {
    std::string Name;
    bool IsHalf = false; // true for a card over the lower half of the screen, false for a page
};

namespace NamingEvents {
struct NameSelected : EventArgs {
    explicit NameSelected(std::string name) : Name(std::move(name)) {}
    std::string Name;
};
struct RenameCancelled : EventArgs {};
} // namespace NamingEvents

// Events that the wizard for new activities and its pages send. The card that renames an activity sends the same
// events.
namespace ActivityCreationEvents {
struct Cancelled : EventArgs {};
struct UpdateHeader : EventArgs {
    explicit UpdateHeader(std::string text) : Text(std::move(text)) {}
    std::string Text;
};
} // namespace ActivityCreationEvents

// Makes the name field of a page grow when the page opens, and shrink when it closes. The text in the field is hidden
// during the animation.
class InputFieldAnimator final : public Common::Kit::WideGraphicAnimator {
public:
    Engine::Ref<Engine::Object> words;

    void Show(float duration, std::function<void()> onComplete = {}) override;
    void Hide(float duration, std::function<void()> onComplete = {}) override;
};

// A field for a name and a button to confirm it, as a page or as a card. While the user types, the field moves up so
// that the on-screen keyboard doesn't cover it.
class NamingPresentation final : public Presentation {
public:
    Engine::Ref<Engine::Button> setNameButton, closeButton;
    Engine::Ref<Engine::TextField> inputField;
    Engine::Ref<Engine::Object> inputFrame;
    Engine::Ref<Engine::Text> inputHint;
    // Animations of a page. A card has none.
    std::vector<Engine::Ref<Common::Kit::WideGraphicAnimator>> animators;
    // Parts of a card. They are null on a page.
    Engine::Ref<Engine::Text> headerText;
    Engine::Ref<Engine::Object> card;
    Engine::Ref<Engine::Image> background;

    Engine::Event<> CompleteButtonClicked, CloseButtonClicked;

    const std::string& GetInput() const { return inputField->GetText(); }
    void SetName(const std::string& name) { inputField->SetText(name, Engine::Notify::No); }
    void SetInputHint(const std::string& text);
    void SetLimit(std::size_t letters) { inputField->SetRules({.limit = letters}); }

    void Show(std::function<void()> onComplete) override;
    void Hide(std::function<void()> onComplete) override;
    void Created() override;
    void Update() override;

private:
    void MoveCard(float progress);
    void MoveFrame(float height);

    float frameTarget = 0;
    Common::TextValidator textValidator;
    Tweening::FloatTweener inputfieldTweener, cardTweener;
};
Engine::Node NamingPageTemplate(NamingPresentation& view);
Engine::Node RenamingCardTemplate(NamingPresentation& view);
inline Engine::Template<NamingPresentation> NamingTemplate(const NamingOptions& options) {
    return options.IsHalf ? RenamingCardTemplate : NamingPageTemplate;
}

// Lets the user type a name. Then the dialog closes, and the parent agent receives `NameSelected` with the name. If the
// user cancels, the parent agent receives the `CloseEvent` instead.
class BaseNamingControl : public Control<NamingPresentation, NamingOptions> {
public:
    void Start() override;

protected:
    explicit BaseNamingControl(NamingOptions newOptions) : options(std::move(newOptions)) {}

    virtual std::string ValidateName(const std::string& newName) const { return newName; }
    virtual EventPtr CloseEvent() const = 0;
    virtual std::string GetInputHint() const = 0;

    NamingOptions options;
};

// Lets the user name an activity. Changes the typed name if another activity of the user already has it.
class ActivityNamingControl final : public BaseNamingControl {
public:
    using Names = std::function<std::vector<std::string>()>;

    ActivityNamingControl(NamingOptions newOptions, Names newUsedNames)
        : BaseNamingControl(std::move(newOptions)), usedNames(std::move(newUsedNames)) {}
    void Start() override;

private:
    std::string ValidateName(const std::string& newName) const override;
    EventPtr CloseEvent() const override { return std::make_shared<ActivityCreationEvents::Cancelled>(); }
    std::string GetInputHint() const override;

    Names usedNames;
};

// Lets the user name a widget. The name may be empty or already in use.
class WidgetNamingControl final : public BaseNamingControl {
public:
    explicit WidgetNamingControl(NamingOptions newOptions) : BaseNamingControl(std::move(newOptions)) {}

private:
    EventPtr CloseEvent() const override { return std::make_shared<NamingEvents::RenameCancelled>(); }
    std::string GetInputHint() const override;
};

} // namespace Kinetra
