#include "Naming.h"

#include "app/activities/ActivityNames.h"
#include "engine/ui/Pointers.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/ui/tweening/TweenerExtensions.h"
#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;
using Common::PlatformUtil;
using Tweening::Easings;

namespace {
constexpr float fieldWidth = 488, fieldHeight = 80, frameWidth = fieldWidth + 16 + fieldHeight;
constexpr float wordsMargin = 36, wordsWidth = fieldWidth - 2 * wordsMargin;
} // namespace

void InputFieldAnimator::Show(float duration, std::function<void()> onComplete) {
    words->SetActive(false);
    WideGraphicAnimator::Show(duration, [this, onComplete = std::move(onComplete)] {
        words->SetActive(true);
        if (onComplete)
            onComplete();
    });
}

void InputFieldAnimator::Hide(float duration, std::function<void()> onComplete) {
    words->SetActive(false);
    WideGraphicAnimator::Hide(duration, std::move(onComplete));
}

void NamingPresentation::Created() {
    inputField->SetFilter(
        [this](char16_t typed) { return textValidator.ValidateChar(typed) == Common::ValidationResult::Success; });
    setNameButton->Clicked.Add(this, [this] { CompleteButtonClicked(); });
    if (closeButton)
        closeButton->Clicked.Add(this, [this] { CloseButtonClicked(); });
}

void NamingPresentation::SetInputHint(const std::string& text) {
    inputHint->SetText(text);
    // A hint that is too long for the field gets a smaller font.
    inputHint->SetFontSize(Title().size);
    inputHint->SetFontSize(Title().size * std::min(1.0f, wordsWidth / inputHint->PreferredWidth()));
    if (headerText)
        headerText->SetText(text);
}

void NamingPresentation::Show(std::function<void()> onComplete) {
    ShowImmediate();
    for (auto& animator : animators)
        animator->Show(0.5f, std::exchange(onComplete, nullptr));
    if (!card)
        return;
    Tweening::TweenerExtensions::TweenFade(*background, 0, 0.5f, 0.3f, Tweening::ActiveState::Keep);
    MoveCard(0);
    cardTweener.OverSeconds(0.3f).EvaluatedBy(Easings::CircOut());
    cardTweener.Start(
        this, 0, 1, [this](float progress) { MoveCard(progress); }, std::move(onComplete));
}

void NamingPresentation::Hide(std::function<void()> onComplete) {
    if (!IsActive())
        return Presentation::Hide(std::move(onComplete));
    inputField->EndEditing();
    std::function<void()> end = [this, onComplete = std::move(onComplete)] { Presentation::Hide(onComplete); };
    for (auto& animator : animators)
        animator->Hide(0.375f, std::exchange(end, nullptr));
    if (!card)
        return;
    // Ignores taps and the back key for half a second. Otherwise a double tap would also press what lies below the
    // card, and could open an activity.
    if (auto locker = Common::InteractionLocker::Instance)
        locker->LockInteraction(this, 0.5f);
    Tweening::TweenerExtensions::TweenFade(*background, 0, 0.25f, Tweening::ActiveState::Keep);
    cardTweener.OverSeconds(0.25f).EvaluatedBy(Easings::CircIn());
    cardTweener.Start(
        this, 1, 0, [this](float progress) { MoveCard(progress); }, end);
}

void NamingPresentation::MoveCard(float progress) {
    card->Rect().SetAnchoredPosition({0, (progress - 1) * card->Rect().Height()});
    closeButton->Rect().SetLocalScale(progress);
}

// Moves the name field up while the user types. A press on the button beside the field ends the typing, but the field
// stays up while the finger is on the button. Otherwise the button would move away from the finger.
void NamingPresentation::Update() {
    float wanted = inputField->IsEditing() ? 1 : Pointers::IsHeld(*inputFrame) ? frameTarget : 0;
    if (std::exchange(frameTarget, wanted) == wanted)
        return;
    inputfieldTweener.Start(this, inputFrame->Rect().Pivot().y, wanted, [this](float height) { MoveFrame(height); });
    // Ignores taps for half a second. Otherwise the second tap of a double tap would miss the field, which has moved
    // away, and end the typing.
    if (auto locker = Common::InteractionLocker::Instance; locker && inputField->IsEditing())
        locker->LockInteraction(this, 0.5f);
}

void NamingPresentation::MoveFrame(float height) {
    auto& frame = inputFrame->Rect();
    Vector2 size = frame.Size(), place{0.5f, height};
    frame.SetAnchors(place, place);
    frame.SetPivot(place);
    frame.SetSize(size);
    frame.SetAnchoredPosition({0, 0});
}

namespace {

// Creates the name field and its button at the bottom of `room`. While the user types, the field and the button are at
// the top of `room`.
Node InputFrame(NamingPresentation& view, Placement room) {
    auto style = Title();
    style.edited = true;
    Ref<Object> words;
    Node field{"Field",
               Anchored(Place::Left, fieldWidth, fieldHeight),
               Piece(fieldHeight / 2, Ink),
               TextField() >> view.inputField,
               Node{"Inside", Stretched({3, 3, 3, 3}), Piece(fieldHeight / 2 - 3, Paper)},
               Node{"Words", Stretched({wordsMargin, 0, wordsMargin, 0}), ClipRectangle(),
                    Node{"Name", Stretched(), Text("", style, Ink)},
                    Node{"Hint", Stretched(), Text("", Title(), Edge) >> view.inputHint}} >>
                   words};
    Node confirm = DiscButton("ui/icons/check.svg", fieldHeight, view.setNameButton,
                              Anchored(Place::Right, fieldHeight, fieldHeight), MainAction);
    if (!view.card) {
        InputFieldAnimator grows;
        grows.words = words;
        field.Add(std::move(grows) >> view.animators.emplace_back());
        confirm.Add(WideGraphicAnimator() >> view.animators.emplace_back());
    }
    return {"Room", room,
            Node{"Frame", Anchored(Place::Bottom, frameWidth, fieldHeight), std::move(field), std::move(confirm)} >>
                view.inputFrame};
}

} // namespace

Node NamingPageTemplate(NamingPresentation& view) {
    return {"Naming", Stretched(),
            InputFrame(view, {{0, 0.5f}, {1, 1}, Place::Bottom, {0, -fieldHeight / 2}, {0, -116}})};
}

Node RenamingCardTemplate(NamingPresentation& view) {
    float screen = PlatformUtil::ScreenHeight(), height = screen / 2;
    Node card{"Card", Anchored(Place::Bottom, frameWidth + 96, height)};
    view.card = card.Get();
    card.Add(Node{"Paper", Stretched({0, -34, 0, 0}), Piece(34, Paper)});
    card.Add(Node{"Title", Docked(Place::Top, 56, {48, 0, 116, 28}), Words(view.headerText, Heading())});
    card.Add(CloseDisc(view.closeButton, 28, 28));
    card.Add(InputFrame(view, {{0, 0}, {1, 0}, Place::Bottom, {0, height / 2 - 84}, {0, screen - 24}}));
    return {"Renaming", OnScreen(Layer::Dialog, frameWidth + 96),
            Node{"Behind", Stretched(), Image({.color = Ink.WithAlpha(0)}) >> view.background}, std::move(card)};
}

void BaseNamingControl::Start() {
    View().SetInputHint(GetInputHint());
    View().SetName(options.Name);
    View().CompleteButtonClicked.Add(this,
                                     [this] { Close(NamingEvents::NameSelected(ValidateName(View().GetInput()))); });
    View().CloseButtonClicked.Add(this, [this] { Close(CloseEvent()); });
    if (options.IsHalf)
        PushWayBack([this] { Close(CloseEvent()); });
}

void ActivityNamingControl::Start() {
    if (options.Name.empty())
        options.Name = ActivityNameUtility::GetAvailableDefault(usedNames());
    View().SetLimit(ActivityNameUtility::MaxActivityNameLength);
    BaseNamingControl::Start();
    Tell(ActivityCreationEvents::UpdateHeader(GetInputHint()));
}

std::string ActivityNamingControl::ValidateName(const std::string& newName) const {
    auto used = usedNames();
    std::erase(used, options.Name); // the user may keep the current name
    return newName.empty() ? ActivityNameUtility::GetAvailableDefault(used)
                           : ActivityNameUtility::FindUniqueName(newName, used);
}

std::string ActivityNamingControl::GetInputHint() const {
    return TextOf("kinetra/NameYourProject");
}

std::string WidgetNamingControl::GetInputHint() const {
    return TextOf("kinetra/EditWidgetName");
}

} // namespace Kinetra
