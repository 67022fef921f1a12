#include "AdornerControl.h"

#include "SoundBanks.h"
#include "engine/services/Screen.h"
#include "engine/ui/Pointers.h"
#include "foundation/ui/input/InteractionLocker.h"
#include "foundation/util/PlatformSettings.h"
#include "qbe/canvas/camera/CameraManager.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;

namespace {

// Variables have 92 icons. The first 26 are letters, which one picker offers. A second picker offers the remaining
// icons, which are symbols.
constexpr int firstSigns = 26, allSigns = 92;

void SetIcons(AdornerData& data, ValueFlavourType flavour) {
    using enum AdornerViewType;
    switch (data.Type) {
    case HorizontalSlider:
        data.SwitcherIcon = "ui/icons/slider-horizontal.svg";
        break;
    case VerticalSlider:
        data.SwitcherIcon = "ui/icons/slider-vertical.svg";
        break;
    case RotationDial:
        data.SwitcherIcon = "ui/icons/dial.svg";
        break;
    default:
        data.SwitcherIcon = "ui/icons/keypad.svg";
    }
    struct Ends {
        ValueFlavourType flavour;
        AdornerData::Icon min, max;
    };
    constexpr Ends ends[]{
        {ValueFlavourType::Speed, {"pickers/parameterSpeedMinValue.svg"}, {"pickers/parameterSpeedMinValue.svg", true}},
        {ValueFlavourType::Power, {"pickers/parameterPowerMinValue.svg"}, {"pickers/parameterPowerMaxValue.svg"}},
        {ValueFlavourType::Steering,
         {"pickers/parameterSteeringMinValue.svg"},
         {"pickers/parameterSteeringMinValue.svg", true}},
        {ValueFlavourType::Distance, {}, {"pickers/parameterDistanceMaxValue.svg"}},
    };
    for (auto& [named, min, max] : ends)
        if (named == flavour) {
            data.MinIcon = min;
            data.MaxIcon = max;
        }
}

std::vector<int> ValuesOf(ValueFlavour flavour, std::pair<float, float> limits) {
    std::vector<int> values;
    if (flavour.Category() != ValueFlavourCategory::Enum)
        return values;
    for (auto& member : flavour.GetEnumType().members)
        if (auto number = static_cast<float>(member.number); number >= limits.first && number <= limits.second)
            values.push_back(member.number);
    // Sorts the values in ascending order, but puts negative ones last, such as the internal port (-1).
    std::ranges::stable_sort(values, {}, [](int value) { return static_cast<unsigned>(value); });
    return values;
}

// Whether most pickers would fit on the screen to the right of this point.
bool FitsOnScreen(Vector2 pixels) {
    constexpr float width = 400, halfHeight = 200;
    Vector2 screen = Screen::Current().size;
    float unit = screen.y / Common::PlatformUtil::ScreenHeight();
    return pixels.x > 0 && pixels.x + width * unit < screen.x && pixels.y > halfHeight * unit &&
           pixels.y + halfHeight * unit < screen.y;
}

} // namespace

AdornerPair GetViewTypes(ParameterValueType type, ValueFlavour flavour, std::pair<float, float> limits) {
    using enum AdornerViewType;
    if (type == ParameterValueType::Boolean)
        return {Enum};
    bool isWhole = type == ParameterValueType::Integer;
    auto numpad = isWhole ? IntegerNumberPad : DecimalNumberPad;
    if (!isWhole && type != ParameterValueType::Decimal)
        return {numpad};
    if (flavour.Category() == ValueFlavourCategory::Enum)
        return {Enum};
    switch (flavour.Type()) {
    case ValueFlavourType::VariableID:
        return {ScrollableEnum, ScrollableEnum};
    case ValueFlavourType::Speed:
    case ValueFlavourType::Power:
    case ValueFlavourType::VerticalSlider:
    case ValueFlavourType::VolumeOut:
        return {numpad, VerticalSlider};
    case ValueFlavourType::Rotation:
    case ValueFlavourType::RotationPosition:
    case ValueFlavourType::RotationCCW:
        return {numpad, RotationDial};
    case ValueFlavourType::Steering:
    case ValueFlavourType::HorizontalSlider:
        return {numpad, HorizontalSlider};
    case ValueFlavourType::Time: // no slider, because times range from fractions of a second to a minute
        return {numpad};
    default:
        return {numpad, std::isfinite(limits.first) && std::isfinite(limits.second) ? HorizontalSlider : None};
    }
}

void AdornerControl::Start() {
    auto& arguments = BlockArgumentHandler::Instance();
    arguments.OnBlockArgumentChangeInitiated.Add(this, [this](IArgumentHandle& begun) { Open(begun); });
    arguments.OnBlockArgumentChangeEnded.Add(this, [this] { EndChoice(); });
    View().AdornerChanged.Add(this, &AdornerControl::OnAdornerChanged);
    // Closes the picker when the size of the screen changes, because the value is then in another place on the screen.
    Screen::Current().Changed.Add(this, [this] {
        if (handle)
            handle->ReportAdornerClosed();
    });
}

void AdornerControl::Open(IArgumentHandle& newHandle) {
    handle = newHandle;
    currentValue.reset();
    // Moves the camera to the value, unless the value is already near the middle of the screen and the picker fits
    // beside it.
    constexpr float near = 2, seconds = 0.2f;
    auto& camera = *CameraManager::Instance;
    // Ends a running animation, because the value could otherwise move away from its picker. Just stopping it could
    // leave the canvas zoomed beyond its limits.
    camera.FinishAnimation();
    auto from = camera.CurrentPosition(), to = newHandle.RightAttachPosition();
    if ((to - from).Length() < near && FitsOnScreen(camera.WorldToScreenPoint(to)))
        return ShowAdorners();
    // Locks input while the canvas moves. Afterwards, a double tap must not hit what has appeared under the finger,
    // such as a key of the picker.
    if (auto& locker = Common::InteractionLocker::Instance)
        locker->LockInteraction(this, seconds);
    Pointers::Current().IgnoreSecondTap();
    cameraMovement.OverSeconds(seconds)
        .EvaluatedBy(Tweening::Easings::Linear())
        .Start(
            from, to, [](Vector2 position) { CameraManager::Instance->SetCurrentPosition(position); },
            [this] { ShowAdorners(); });
}

void AdornerControl::ShowAdorners() {
    if (!handle)
        return;
    auto flavour = handle->ValueFlavour();
    auto limits = handle->MinMaxValue();
    auto sounds = SoundBanks::SoundsOfBlock(handle->BlockName());
    auto types = GetViewTypes(handle->ValueType(), flavour, limits);
    if (handle->ValueType() == ParameterValueType::Boolean)
        flavour = ValueFlavourType::Boolean;
    else if (!sounds.empty())
        types = {AdornerViewType::Enum};

    auto make = [&](AdornerViewType type) {
        AdornerData data{type, limits, handle->GetCurrentValue()};
        SetIcons(data, flavour.Type());
        return data;
    };
    auto add = [&](AdornerData& data, int value) {
        data.ValueLookPairs.emplace_back(value, looks->GetInternalLookFromFlavor(flavour, value));
    };
    auto primary = make(types.Primary);
    std::optional<AdornerData> alternative;
    if (types.Alternative != AdornerViewType::None)
        alternative = make(types.Alternative);

    if (flavour == ValueFlavourType::VariableID) {
        for (int sign = 0; sign < allSigns; ++sign)
            add(sign < firstSigns ? primary : *alternative, sign);
        primary.SwitcherIcon = "pickers/AdornerSwitcherLatinVariable.svg";
        alternative->SwitcherIcon = "pickers/AdornerSwitcherCyrillicVariable.svg";
    } else if (flavour == ValueFlavourType::Boolean) {
        add(primary, 0);
        add(primary, 1);
    } else if (!sounds.empty()) {
        for (int place = 0; auto sound : sounds) {
            auto look = std::make_shared<ValueLook>();
            look->Text = std::to_string(++place);
            primary.ValueLookPairs.emplace_back(sound, look);
        }
    } else {
        for (int value : ValuesOf(flavour, limits))
            add(primary, value);
    }
    View().Show(nullptr);
    View().ShowAdornerPair(std::move(primary), std::move(alternative),
                           CameraManager::Instance->WorldToScreenPoint(handle->RightAttachPosition()));
    PushWayBack([field = handle] {
        if (field)
            field->ReportAdornerClosed();
    });
}

void AdornerControl::OnAdornerChanged(const AdornerChange& change) {
    if (!handle)
        return;
    if (!change.TempValue) {
        currentValue.reset();
        handle->SetCurrentValue(change.Value);
        return;
    }
    currentValue = change.Value;
    handle->OnValueChanged({*change.TempValue, {}, !change.Problematic});
}

void AdornerControl::EndChoice() {
    cameraMovement.Stop();
    View().DestroyAdorners();
    View().HideImmediate();
    PopWayBack();
    auto field = std::exchange(handle, {});
    auto value = std::exchange(currentValue, {});
    if (field && value)
        field->SetCurrentValue(*value);
}

} // namespace Kinetra
