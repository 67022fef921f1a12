/*
 * Shows one hub as a row and turns taps into requests to the device manager. Events of the hub
 * lead to a redraw that reads the hub's present state, so the row keeps no copy of that state. The
 * buttons only send requests; the row changes when the hub reports a change. `Initialize` has to
 * run before `SetDevice`, because drawing a connected hub calls `multiDeviceSupport`.
 */
#include "HardwareDeviceView.h"

#include "foundation/ui/kit/Kit.h"

namespace Programming {

using namespace Engine;
using namespace Common::Kit;
using Voxa::DeviceState;

namespace {

constexpr Color DarkGrayTextColor = Hex(0x353535), LightGrayTextColor = Hex(0xB3B3B3), BlueColor = Hex(0x22A8E3),
                LightBlueColor{BlueColor.r * 1.2f, BlueColor.g * 1.2f, 1}, LightGreenColor = Hex(0x1FC700),
                LowBattery = Hex(0xFF0000);
// The template and `UpdateBattery` share this width, so that a level of 100 percent fills exactly
// the space laid out for the bar.
constexpr float batteryWidth = 30;

struct StateLook {
    Color text, background;
    bool isItalic = false;
};

// The default covers hubs that can be neither used nor tapped, such as those that are switched off
// or out of range. A state added to the enum later would look like this, too.
StateLook LookOf(DeviceState state) {
    switch (state) {
    case DeviceState::Connecting:
    case DeviceState::Interrogating:
        return {Paper, LightBlueColor};
    case DeviceState::InterrogationFinished:
        return {Paper, BlueColor};
    case DeviceState::DisconnectedAdvertising:
        return {DarkGrayTextColor, Paper};
    default:
        return {LightGrayTextColor, Paper, true};
    }
}

} // namespace

void HardwareDeviceView::Initialize(Voxa::IVoxaDeviceManager& newManager, Voxa::IDeviceAddressLookup& newAddressLookup,
                                    std::function<bool()> newMultiDeviceSupport) {
    manager = &newManager;
    addressLookup = newAddressLookup;
    multiDeviceSupport = std::move(newMultiDeviceSupport);
    // The handlers read `currentDevice` when they run, so they act on the hub that the row shows
    // at that moment and needn't be added again for each new hub. They need a hub to have been
    // set.
    DisconnectButton->Clicked.Add(this, [this] {
        if (currentDevice->IsBootLoader())
            manager->DisconnectDevice(*currentDevice);
        else
            manager->RequestDeviceToSwitchOff(*currentDevice);
    });
    EditButton->Clicked.Add(this, [this] {
        if (currentDevice->IsBootLoader())
            return;
        DeviceNameInputField->SetEnabled(true);
        DeviceNameInputField->BeginEditing();
    });
    // The field is disabled before the redraw, because `UpdateView` leaves the text of an enabled
    // field alone. That way a name that was refused is replaced by the name the hub really has.
    DeviceNameInputField->Ended.Add(this, [this](const std::string& name) {
        DeviceNameInputField->SetEnabled(false);
        // The hub may have lost its connection while the user was typing, so its state is checked
        // again before the name is sent.
        if (currentDevice->State() == DeviceState::InterrogationFinished &&
            currentDevice->IsValidDeviceNameLength(name))
            currentDevice->UpdateDeviceName(name);
        UpdateView();
    });
    DeviceNameInputField->SetEnabled(false);
    ConfigureReorderEvents(*ReorderIcon, [this] { return Rect().WorldScale().y; });
}

void HardwareDeviceView::SetDevice(DevicePtr device) {
    currentDevice = std::move(device);
    subscriptions.clear();
    // The connections live in `subscriptions`, which is emptied above, so the row listens to one
    // hub at a time. Most handlers ignore the event's arguments, because the redraw reads
    // everything from `currentDevice`.
    auto on = [this](auto& event, auto act) { subscriptions.push_back(event.Connect(this, act)); };
    on(currentDevice->OnAlertStateUpdated, [this](auto&&...) { UpdateBattery(); });
    on(currentDevice->OnBatteryLevelPercentageUpdated, [this](auto&&...) { UpdateBattery(); });
    on(currentDevice->OnDeviceStateUpdated, [this](auto&&...) { UpdateView(); });
    on(currentDevice->OnNameUpdated, [this](auto&&...) { UpdateView(); });
    // The row is green while the button on the hub is held down. Letting go restores the colour
    // for the hub's state, and so does any state or name event that arrives in between.
    on(currentDevice->OnButtonStateUpdated, [this](auto&, bool isPressed) {
        if (isPressed)
            Background->SetColor(LightGreenColor);
        else
            UpdateView();
    });
    UpdateView();
}

void HardwareDeviceView::UpdateView() const {
    bool isConnected = currentDevice->State() == DeviceState::InterrogationFinished;
    for (Component* part :
         std::initializer_list<Component*>{DisconnectButton.Get(), EditButton.Get(), ConnectedStatusImage.Get()})
        part->GetObject().SetActive(isConnected);
    BatterySymbol->SetActive(isConnected);
    ReorderIcon->GetObject().SetActive(isConnected && multiDeviceSupport());
    auto look = LookOf(currentDevice->State());
    Background->SetColor(look.background);
    DeviceNameText->SetColor(look.text);
    auto style = DeviceNameText->Style();
    style.italic = look.isItalic;
    DeviceNameText->SetStyle(style);
    if (!isConnected)
        DeviceNameInputField->EndEditing();
    // An enabled field is being edited, so an event that arrives meanwhile must not overwrite what
    // the user has typed.
    if (!DeviceNameInputField->IsEnabled())
        DeviceNameInputField->SetText(currentDevice->DeviceName(), Notify::No);
    UpdateBattery();
}

void HardwareDeviceView::UpdateBattery() const {
    // A low voltage alert overrules the reported level: the bar is empty and the frame red,
    // whatever the percentage. Otherwise a level of 40 gives a fill of 0.4 and a bar 30 * 0.4 = 12
    // wide.
    bool isLow = currentDevice->IsAlertHigh(Voxa::HubAlertType::LowVoltage);
    float fill = isLow ? 0 : static_cast<float>(currentDevice->BatteryLevel()) / 100;
    BatteryFillerImage->Rect().SetSizeDelta({batteryWidth * fill, 12});
    BatteryFrameImage->SetColor(isLow ? LowBattery : Paper);
}

// Returns whether this hub can be connected now. If only one hub is allowed, disconnects the others, or returns false
// while any hub is still connecting.
bool HardwareDeviceView::MakeRoom() const {
    if (multiDeviceSupport())
        return true;
    auto devices = manager->Devices();
    // This check comes before the loop that disconnects hubs, so a refused attempt leaves the
    // existing connections as they are.
    if (std::ranges::any_of(devices, [](auto& device) { return IsGettingReady(device->State()); }))
        return false;
    // Hubs are compared by pointer, so `currentDevice` has to be the same object that the manager
    // lists.
    for (auto& other : devices)
        if (other != currentDevice && other->State() == DeviceState::InterrogationFinished)
            manager->DisconnectDevice(*other);
    return true;
}

// The order of the conditions matters: `MakeRoom` may disconnect other hubs, so it must run only
// once it is clear that this hub is waiting for a connection.
void HardwareDeviceView::PointerClick(Pointer&) {
    if (currentDevice->State() == DeviceState::DisconnectedAdvertising && MakeRoom() &&
        addressLookup->TryGetAddressForVoxaDevice(*currentDevice))
        manager->ConnectToDevice(*currentDevice);
}

// The insets keep the name clear of its neighbours. The grip ends 8 + 56 = 64 from the left and
// the name starts at 76; the edit button reaches 236 + 56 = 292 from the right and the name stops
// at 300. Longer names are clipped there.
Node HardwareDeviceTemplate(HardwareDeviceView& view) {
    return {
        "Hub",
        LayoutElement({.minimumHeight = HardwareDeviceView::Height}),
        Piece(24, Paper) >> view.Background,
        Node{"Grip", Anchored(Place::Left, 56, 56, 8),
             Image({.sprite = "ui/icons/grip.svg", .keepsAspect = true}) >> view.ReorderIcon},
        Node{"Name", Stretched({76, 0, 300, 0}), ClipRectangle(), TextField() >> view.DeviceNameInputField,
             Node{"Text", Stretched(),
                  Text("", {.size = 22, .wrap = false, .align = Place::Left}) >> view.DeviceNameText}},
        Node{"Edit", Anchored(Place::Right, 56, 56, 236), Button() >> view.EditButton, Image({.color = Hex(0, 0)}),
             Icon("ui/icons/pencil.svg", 28, Paper)},
        Node{"Connected", Anchored(Place::Right, 32, 32, 188),
             Image({.sprite = "ui/icons/check.svg", .color = Paper, .receivesPointer = false}) >>
                 view.ConnectedStatusImage},
        Node{"Battery", Anchored(Place::Right, 50, 28, 120),
             Node{"Frame", Stretched(),
                  Image({.sprite = "connection/battery.svg", .receivesPointer = false}) >> view.BatteryFrameImage},
             Node{"Level", Anchored(Place::Left, batteryWidth, 12, 6),
                  Image({.receivesPointer = false}) >> view.BatteryFillerImage}} >>
            view.BatterySymbol,
        Node{"Disconnect", Anchored(Place::Right, 56, 56, 12), Button() >> view.DisconnectButton,
             Image({.color = Hex(0, 0)}), Icon("ui/icons/unplug.svg", 32, Paper)},
    };
}

} // namespace Programming
