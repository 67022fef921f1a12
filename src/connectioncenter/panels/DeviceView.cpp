/*
 * Shows one hub as a row and turns taps, slides and name edits on it into events.
 * `DeviceViewTemplate` builds the objects and fills the view's references. `Initialize` must
 * follow before input arrives, because the pointer methods use the list that it stores.
 * `UpdateView` then brings in the hub's data and sets `isConnected`, which decides whether a drag
 * may uncover the button behind the row. Drags, animations and state changes all work on the same
 * width, `uncovered`.
 */
#include "DeviceView.h"

#include "devicesdk/device/VoxaDevice.h"
#include "engine/core/Guard.h"
#include "engine/services/System.h"
#include "foundation/ui/kit/Kit.h"

namespace Connection {

using namespace Engine;
using Common::Kit::Hex;
using Voxa::DeviceState;

namespace {

// These sizes appear smaller on the screen, because `DeviceOverviewTemplate` scales the rows down.
constexpr float radius = 38, batteryWidth = 48;

constexpr Color pressed = Hex(0xAFCA00), lowBattery = Hex(0xF5C600), white = Hex(0xFFFFFF);

struct StateLook {
    Color background, grip, text, plate;
    bool isItalic = false;
};

// States without a case of their own get the grey italic look. `none` has an alpha of 0, so the
// background and the name plate disappear for a hub that is not connected or connecting.
StateLook LookOf(DeviceState state) {
    constexpr Color plate = Hex(0x000000, 0.24f), none = Hex(0x000000, 0);
    switch (state) {
    case DeviceState::Connecting:
    case DeviceState::Interrogating:
        return {Hex(0xFFA248), white, white, plate};
    case DeviceState::InterrogationFinished:
        return {Hex(0x00A845), white, white, plate};
    case DeviceState::DisconnectedAdvertising:
        return {none, Hex(0xDADADA), Hex(0x353535), none};
    default:
        return {none, Hex(0xDADADA), Hex(0xB3B3B3), none, true};
    }
}

} // namespace

void DeviceView::Initialize(Common::DraggableScrollRect& newList) {
    list = newList;
    tweener.OverSeconds(0.4f);
    disconnectButton->Clicked.Add(this, [this] { OnDisconnectClicked(); });
    editButton->Clicked.Add(this, [this] {
        nameField->SetEnabled(true);
        nameField->BeginEditing();
    });
    nameField->mark = typingPlate;
    nameField->SetFilter(
        [this](char16_t typed) { return textValidator.ValidateChar(typed) == Common::ValidationResult::Success; });
    // The field is disabled before the event is raised. `UpdateName` ignores new names while the
    // field is enabled, so a listener that answers with the final name would otherwise have no
    // effect.
    nameField->Ended.Add(this, [this](const std::string& text) {
        nameField->SetEnabled(false);
        OnUserUpdatedDeviceName(text);
    });
    nameField->SetEnabled(false);
    // The scale is passed as a function, so it is read when it is needed and follows later changes
    // of the list's scale.
    ConfigureReorderEvents(*grip, [this] { return list->GetObject().Rect().WorldScale().y; });
    ShowIndex(false);
}

void DeviceView::UpdateView(const std::string& deviceName, DeviceState state, bool isInBootloader,
                            float batteryPercentage, bool isLowBattery, const std::string& firmwareVersion) {
    UpdateName(deviceName);
    ShowState(state, isInBootloader);
    ShowBattery(batteryPercentage, isLowBattery);
    firmware->SetText(IsDebugBuild() ? firmwareVersion : "");
}

void DeviceView::UpdateName(const std::string& deviceName) {
    // An enabled field means that the user is typing, because `Initialize` enables it just for the
    // time between the edit button and the end of editing.
    if (!nameField->IsEnabled())
        nameField->SetText(deviceName, Notify::No);
}

void DeviceView::ShowState(DeviceState state, bool isInBootloader) {
    isConnected = state == DeviceState::InterrogationFinished;
    // A hub in its bootloader looks as if it were still connecting, because the user can only disconnect it.
    bool isReady = isConnected && !isInBootloader;
    // For example, `InterrogationFinished` in the bootloader takes the orange look of
    // `Interrogating`. `isConnected` stays true, so the row can still be slid aside to disconnect
    // the hub, while the edit button and the battery are hidden.
    auto look = LookOf(isConnected && !isReady ? DeviceState::Interrogating : state);
    spinner->SetActive(IsGettingReady(state));
    if (!isConnected) {
        // The animation must stop first, or its next step would uncover the row again after it was
        // closed.
        tweener.Stop();
        Uncover(0);
        nameField->EndEditing(); // a disconnected hub cannot be renamed
    }
    // The looks with a transparent background belong to states that are not connected. Hiding the
    // button in these states keeps it from showing through the row.
    disconnectButton->GetObject().SetActive(isConnected);
    editButton->GetObject().SetActive(isReady);
    battery->SetActive(isReady);
    background->SetColor(look.background);
    grip->SetColor(look.grip);
    namePlate->Get<Image>().SetColor(look.plate);
    for (auto& text : {name, firmware}) {
        auto style = text->Style();
        style.italic = look.isItalic;
        // This replaces the bold style from the template: upright text is bold on iOS and regular
        // elsewhere, and italic text is not bold.
        style.bold = !look.isItalic && System::Current().Kind() == SystemKind::IOS;
        text->SetStyle(style);
        text->SetColor(look.text);
    }
}

void DeviceView::ShowBattery(float percentage, bool isLow) {
    // The level has three steps, one for each third of the charge. 20% gives 0.33, 50% gives (1 +
    // 1) * 0.33 = 0.66, and 70% gives 0.99. At 100% the result would be 1.32, so it is capped at
    // 1. A low battery gets a tenth of the width, whatever the percentage is.
    float fill = isLow ? 0.1f : std::min(1.0f, (std::floor(percentage / 100 * 3) + 1) * 0.33f);
    batteryLevel->GetObject().Rect().SetSizeDelta({batteryWidth * fill, 19});
    for (auto& part : {batteryFrame, batteryLevel})
        part->SetColor(isLow ? lowBattery : white);
}

void DeviceView::ShowIndex(bool show) {
    badge->SetActive(show);
    // The grip is hidden together with the number, so a row that shows no number offers no handle
    // for changing the order.
    grip->GetObject().SetActive(show);
    UpdateIndex(index);
}

void DeviceView::UpdateIndex(std::optional<int> newIndex) {
    index = newIndex;
    // Pads to two digits: 7 becomes "07" and 12 stays "12". A hub without a number shows "Err".
    number->SetText(!index ? "Err" : *index < 10 ? "0" + std::to_string(*index) : std::to_string(*index));
}

void DeviceView::SetPressedState(bool isPressed) {
    // Releasing does not bring the old colour back here. The pressed colour stays until
    // `ShowState` sets the background again.
    if (isPressed)
        background->SetColor(pressed);
}

void DeviceView::Uncover(float width) {
    uncovered = width;
    if (content) // the tweener may run its last step after the list was closed
        content->Rect().SetOffsetMax({-width, 0});
}

void DeviceView::SlideTo(float width, std::function<void()> then) {
    // Starts at the current width, so a slide that follows a drag or an interrupted animation
    // continues without a jump.
    tweener.Start(
        uncovered, width, [this](float now) { Uncover(now); }, std::move(then));
}

void DeviceView::TeaseDisconnect() {
    tweener.OverSeconds(0.25f);
    // The way back starts when the first slide has ended, from the 60 units that it left in
    // `uncovered`.
    SlideTo(60, [this] { SlideTo(0); });
}

void DeviceView::PointerClick(Pointer& pointer) {
    if (!pointer.dragging)
        OnClicked();
}

void DeviceView::PotentialDrag(Pointer& pointer) {
    list->PotentialDrag(pointer);
}

void DeviceView::BeginDrag(Pointer& pointer) {
    // The finger takes over at the width where the animation stopped. Otherwise both would set the
    // width at the same time.
    tweener.Stop();
    list->BeginDrag(pointer);
}

void DeviceView::Drag(Pointer& pointer) {
    list->Drag(pointer);
    // Pointer movement is divided by the list's scale, so that the row's edge keeps up with the
    // finger: at a scale of 0.625, 10 pixels to the left uncover 16 units. The limit is 220 + 40 =
    // 260, the width of the area behind the row.
    if (isConnected)
        Uncover(std::clamp(uncovered - pointer.delta.x / list->GetObject().Rect().WorldScale().x, 0.0f,
                           RemoveWidth + Overshoot));
}

void DeviceView::EndDrag(Pointer& pointer) {
    list->EndDrag(pointer);
    // Snaps to one of two rests, with the border at 110. From 120 or 250 the row goes to 220, from
    // 110 or less it closes.
    if (isConnected)
        SlideTo(uncovered > RemoveWidth / 2 ? RemoveWidth : 0);
}

Node DeviceViewTemplate(DeviceView& view) {
    using namespace Common::Kit;
    // "Behind" must come before "Content", so that the content is drawn over it and covers the
    // button. The offset (220 - 68) / 2 = 76 centres the icon in the part that stays visible when
    // the row rests open.
    return {
        "Hub",
        LayoutElement({.minimumHeight = DeviceView::Height}),
        Node{"Behind", Docked(Place::Right, DeviceView::RemoveWidth + DeviceView::Overshoot),
             Node{"Disconnect", Stretched(), Piece(radius, Ink), Engine::Button() >> view.disconnectButton,
                  Icon("ui/icons/unplug.svg", 68, Paper,
                       Anchored(Place::Right, 68, 68, (DeviceView::RemoveWidth - 68) / 2))}},
        Node{
            "Content",
            Stretched(),
            Node{"Background", Stretched(), Piece(radius, Paper) >> view.background},
            Node{"Grip", Anchored(Place::Left, 72, 110, 16),
                 Image({.sprite = "ui/icons/grip.svg", .keepsAspect = true}) >> view.grip},
            Node{"Badge", Anchored(Place::Left, 80, 80, 91), Piece(40, Paper),
                 Node{"Number", Stretched(),
                      Text("", {.size = 34, .bold = true, .wrap = false, .align = Place::Center}, Ink) >>
                          view.number}} >>
                view.badge,
            Node{"Picture", Anchored(Place::Left, 115, 115, 198),
                 Image({.keepsAspect = true, .receivesPointer = false}) >> view.picture},
            Node{"Name plate", Stretched({339, 35, 160, 35}), Piece(26, Paper),
                 Node{"Typing", Stretched(), Hidden, Piece(26, Ink)} >> view.typingPlate,
                 Node{"Field", Stretched({28, 0, 90, 0}), ClipRectangle(),
                      TextField({.byteLimit = Voxa::VoxaDevice::maxDeviceNameBytes}) >> view.nameField,
                      Node{"Name", Stretched(),
                           Text("", {.size = 42, .bold = true, .wrap = false, .align = Place::Left}) >> view.name}},
                 Node{"Firmware", Anchored(Place::Right, 200, 40, 90),
                      Text("", {.size = 24, .wrap = false, .align = Place::Right}) >> view.firmware},
                 Node{"Edit", Anchored(Place::Right, 90, 90), Engine::Button() >> view.editButton,
                      Image({.color = Hex(0, 0)}), Icon("ui/icons/pencil.svg", 45, Paper)}} >>
                view.namePlate,
            Node{"Battery", Anchored(Place::Right, 80, 45, 42),
                 Node{"Frame", Stretched(),
                      Image({.sprite = "connection/battery.svg", .receivesPointer = false}) >> view.batteryFrame},
                 Node{"Level", Anchored(Place::Left, batteryWidth, 19, 10), Piece(4, Paper) >> view.batteryLevel}} >>
                view.battery,
            Node{"Connecting", Anchored(Place::Right, 76, 76, 44), Piece(38, Paper),
                 Build(SpinnerTemplate, [](Object& turning) { turning.Rect().SetLocalScale(1.28f); })} >>
                view.spinner,
        } >> view.content,
    };
}

} // namespace Connection
