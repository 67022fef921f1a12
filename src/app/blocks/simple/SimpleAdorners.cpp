/*
 * Shows a panel at the right edge while a block argument is edited. BindToQbe connects the
 * controller to the start and the end of an edit. At the start, ShowAdorner lets CreateAdorner
 * choose value buttons or a numpad by the flavour and type of the argument, passes in the current
 * value and then writes changes back to the argument. At the end, HideCurrentAdorner slides the
 * panel out and destroys it. Only one panel is current, but an old one may still be sliding out
 * when the next one appears.
 */
#include "SimpleAdorners.h"

#include "app/blocks/pickers/Adorner.h"
#include "app/dialogs/OptionRow.h"
#include "engine/core/Numbers.h"
#include "engine/scene/World.h"

namespace Kinetra::SimpleAdorners {

using namespace Engine;
using namespace Programming;
using namespace Common::Kit;
using namespace std::literals;

namespace {

constexpr float margin = 20;

// Creates a shelf with the picker, and a button below the picker that closes it.
template <std::derived_from<IAdorner> TAdorner>
TAdorner& AddShelf(Object& parent, Node picker) {
    // The size is read before the picker is anchored and moved into the shelf. The extra 80 hold
    // the button, which is 56 high and 16 from the edge, so 8 are left above it.
    Vector2 size = picker.Get().Rect().Size();
    Ref<Button> accept;
    picker.Add(Anchored(Place::Top, size.x, size.y));
    auto& shelf = parent.AddChild(
        Panel("Shelf", Anchored(Place::Right, size.x, size.y + 80), PanelRadius, std::move(picker),
              DiscButton("ui/icons/check.svg", 56, accept, Anchored(Place::Bottom, 56, 56, 0, 16), MainAction))
            .Take());
    auto& adorner = shelf.Add<TAdorner>();
    accept->Clicked.Add(&adorner, [&adorner] { adorner.OnAdornerClosed(); });
    return adorner;
}

// A picker with one button for each value.
class GenericTabletAdorner final : public IAdorner {
public:
    Ref<Adorner> buttons;

    void SetCurrentValue(const Value& value) override { buttons->SetFocus(value); }
};

GenericTabletAdorner& CreateValueButtons(Object& parent, std::vector<AdornerData::ValueLookPair> pairs) {
    // EnumTemplate uses up to four columns, so 12 values fill three rows. From 13 values on, the
    // list scrolls.
    constexpr std::size_t mostAtOnce = 12;
    AdornerData data;
    data.Type = pairs.size() > mostAtOnce ? AdornerViewType::ScrollableEnum : AdornerViewType::Enum;
    data.ValueLookPairs = std::move(pairs);
    Ref<Adorner> buttons;
    Node picker = EnumTemplate(data, buttons);
    auto& adorner = AddShelf<GenericTabletAdorner>(parent, std::move(picker));
    adorner.buttons = buttons;
    buttons->Changed.Add(&adorner, [&adorner](const AdornerChange& change) { adorner.OnValueChanged(change.Value); });
    return adorner;
}

// A numpad whose keys change the current value. For example, the key 5 changes 12 to 125.
class NumpadForTablet final : public IAdorner {
public:
    static constexpr char Sign = '-', Delete = '<';

    void SetCurrentValue(const Value& value) override {
        currentValueAsString = ShortestText(float(FindNumber(value).value_or(0)));
    }
    void UpdateValue(char key) {
        auto& text = currentValueAsString;
        if (key == Sign) {
            text = text.starts_with(Sign) ? text.substr(1) : Sign + text;
        } else if (key == Delete) {
            // There is a character to remove, because an empty text or a lone minus sign is
            // replaced by 0 at once. For example, -5 becomes 0.
            text.pop_back();
            if (text.empty() || text == "-")
                text.assign(1, '0');
        } else {
            constexpr double end = 1000;
            // Tries the longer text first. With 125, the key 0 would give 1250 and is ignored, as
            // is a key that does not leave a number.
            auto number = ParseNumber(text + key);
            if (!number || std::abs(*number) >= end)
                return;
            text += key;
        }
        OnValueChanged(float(ParseNumber(text).value_or(0)));
    }

private:
    std::string currentValueAsString = "0";
};

NumpadForTablet& CreateNumpad(Object& parent) {
    constexpr float width = 68, height = 50, gap = 8;
    // Twelve keys fill four rows, and the delete key stands alone in the fifth. The width of 268
    // less 24 on both sides is 220, which is exactly three keys and two gaps.
    constexpr int columns = 3, rows = 5;
    Ref<OptionRow> keys;
    Node picker{"Numpad", Sized(columns * (width + gap) + 40, rows * (height + gap) + 40),
                Node{"Keys", Stretched({24, 0, 24, 24}),
                     Grid({.cell = {width, height}, .spacing = {gap, gap}, .columns = columns}), OptionRow() >> keys}};
    keys->taps = OptionRow::Taps::Press;
    auto& adorner = AddShelf<NumpadForTablet>(parent, std::move(picker));
    // The sv suffix leaves out the terminating null of the literal, which would otherwise become a
    // key.
    for (char key : "789456123-0.<"sv) {
        std::string label(1, key);
        keys->Add(label,
                  Pressable<PickableOption>(label, Sized(width, height), 16, 4, {},
                                            key == NumpadForTablet::Delete
                                                ? Icon("ui/icons/delete.svg", 28, Ink)
                                                : Node{"Label", Stretched(), Text(label, ButtonLabel(), Ink)}),
                  [&adorner, key] { adorner.UpdateValue(key); });
    }
    return adorner;
}

std::vector<AdornerData::ValueLookPair> BuildValueLookSets(ValueFlavour flavour) {
    std::vector<AdornerData::ValueLookPair> pairs;
    // The looks come from the type of provider that BindToQbe installs. With another type, the
    // list stays empty.
    if (auto looks =
            dynamic_cast<KinetraParameterLookProvider*>(&BlockArgumentHandler::Instance().ParameterLookProvider()))
        for (auto& member : flavour.GetEnumType().members)
            pairs.emplace_back(member.number, looks->GetInternalLookFromFlavor(flavour, member.number));
    std::ranges::stable_sort(pairs, {}, &AdornerData::ValueLookPair::first);
    return pairs;
}

// Sounds have no icons, so the buttons show their IDs.
std::vector<AdornerData::ValueLookPair> BuildValueLookSetsFromSoundIDs(const std::vector<int>& ids) {
    std::vector<AdornerData::ValueLookPair> pairs;
    for (int id : ids) {
        auto look = std::make_shared<ValueLook>();
        look->Text = std::to_string(id);
        pairs.emplace_back(id, look);
    }
    return pairs;
}

} // namespace

// The panel is anchored at the right, so a positive x puts it outside and -20 leaves a margin
// inside.
void IAdorner::Created() {
    Slide(Rect().Width() + margin, -margin, {});
}

// Starts from the present position, so a panel that is still sliding in turns back without a jump.
// The object must live until the slide is over.
void IAdorner::HideAdorner() {
    Slide(Rect().AnchoredPosition().x, Rect().Width() + margin, [this] { GetObject().Destroy(); });
}

void IAdorner::Slide(float from, float to, std::function<void()> onComplete) {
    auto place = [this](float x) { Rect().SetAnchoredPosition({x, 0}); };
    place(from);
    tweener.OverSeconds(0.175f).Start(this, from, to, place, std::move(onComplete));
}

IAdorner* CreateAdorner(QBEBridge& programs, const IArgumentHandle& handle, Object& parent) {
    auto flavour = handle.ValueFlavour();
    if (flavour == ValueFlavourType::SoundID) {
        auto& sounds = CreateValueButtons(parent, BuildValueLookSetsFromSoundIDs(AudioHandlingGateway::AudioClipIds()));
        // The choice must hold an int, as the IDs from the buttons do, because std::get throws for
        // another type.
        sounds.OnValueChanged.Add(&programs, [&programs](const Value& id) {
            programs.AudioHandlingGateway.PlayAudioClipAtValueIndex(std::get<int>(id), {});
        });
        return &sounds;
    }
    auto type = handle.ValueType();
    // A Boolean without an enum flavour gets the Boolean flavour, so that the next test can offer
    // it as buttons.
    if (flavour.Category() != ValueFlavourCategory::Enum && type == ParameterValueType::Boolean)
        flavour = ValueFlavourType::Boolean;
    if (flavour.Category() == ValueFlavourCategory::Enum)
        return &CreateValueButtons(parent, BuildValueLookSets(flavour));
    if (type == ParameterValueType::Decimal || type == ParameterValueType::Integer)
        return &CreateNumpad(parent);
    return nullptr;
}

SimpleAdornerController& SimpleAdornerController::Instance() {
    static Ref<SimpleAdornerController> instance;
    // The static reference can outlive the canvas, so it is checked on each call and the canvas is
    // created again if necessary.
    if (!instance) {
        auto& canvas = World::Current().Scene().AddChild("AdornerCanvas");
        canvas.Add<Canvas>(OnScreen(Layer::Picker));
        instance = canvas.Add<SimpleAdornerController>();
    }
    return *instance;
}

void SimpleAdornerController::BindToQbe(QBEBridge& programs) {
    // Ends an earlier binding first, so that an edit is not handled twice.
    UnbindFromQbe();
    qbeBridge = programs;
    auto& arguments = BlockArgumentHandler::Instance();
    arguments.SetParameterLookProvider(std::make_shared<KinetraParameterLookProvider>());
    edits.push_back(arguments.OnBlockArgumentChangeInitiated.Connect([this](auto& handle) { ShowAdorner(handle); }));
    edits.push_back(arguments.OnBlockArgumentChangeEnded.Connect([this] { HideCurrentAdorner(); }));
}

void SimpleAdornerController::UnbindFromQbe() {
    // Without a binding, nothing is touched, so a look provider that was set elsewhere stays.
    if (edits.empty())
        return;
    edits.clear();
    HideCurrentAdorner();
    BlockArgumentHandler::Instance().SetParameterLookProvider(nullptr);
}

void SimpleAdornerController::ShowAdorner(IArgumentHandle& handle) {
    HideCurrentAdorner();
    currentAdorner = CreateAdorner(*qbeBridge, handle, GetObject());
    if (!currentAdorner)
        return;
    // This comes before the handlers are added, so that showing the current value cannot be stored
    // as a change.
    currentAdorner->SetCurrentValue(handle.GetCurrentValue());
    // Stores the value at each change, but not when the picker closes. Otherwise closing the picker could bring back a
    // value that the user has undone.
    currentAdorner->OnValueChanged.Add(this, [field = Ref(handle)](const Value& value) {
        if (field)
            field->SetCurrentValue(value);
    });
    // The check button only reports to the argument. The panel itself is hidden when
    // OnBlockArgumentChangeEnded arrives or another edit begins.
    currentAdorner->OnAdornerClosed.Add(this, [field = Ref(handle)] {
        if (field)
            field->ReportAdornerClosed();
    });
}

void SimpleAdornerController::HideCurrentAdorner() {
    // Clears the member before hiding, so a second call finds nothing and does not start the slide
    // again.
    if (auto adorner = std::exchange(currentAdorner, {}))
        adorner->HideAdorner();
}

} // namespace Kinetra::SimpleAdorners
