/*
 * Runs a dialog that lists hubs, with one row for each device ID. Opening it stores the request,
 * subscribes to the address lookup and the device manager, adds rows for the hubs already known
 * and starts a delayed scan. From then on, state changes add rows or restart the scan until
 * closing drops the subscriptions and rows. The factory keeps a single dialog and gives it the
 * device manager, which must happen before it is opened; an interaction opens and closes it.
 * Connecting a hub is left to its row.
 */
#include "HardwareDialog.h"

#include "engine/scene/World.h"
#include "foundation/logging/Log.h"
#include "foundation/ui/kit/Kit.h"
#include "qbe/hardware/DeviceConnection.h"
#include "qbe/panels/developer/DeviceFlasher.h"
#include "qbe/panels/developer/HardwareInfo.h"
#include "qbe/panels/recorder/AudioRecorder.h"
#include "qbe/records/FeatureManager.h"

namespace Programming {

using namespace Engine;
using namespace Common::Kit;
using Voxa::DeviceManagerState;
using Voxa::DeviceState;

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.HardwareDialog");

namespace {

Node HardwareDeviceInfoTemplate(HardwareDeviceInfo& view) {
    return Panel("HardwareDeviceInfo", Anchored(Place::Center, 560, 360), PanelRadius, CloseDisc(view.CloseButton),
                 Node{"Lines", Anchored(Place::TopLeft, 440, 160, 28, 32), Column({.spacing = 4})} >>
                     view.HardwareInfoContainer,
                 Node{"Progress", Docked(Place::Bottom, 24, {28, 108, 28, 0}),
                      Text("", Sentence(), Ink) >> view.UpdateFirmwareProgressText},
                 TextButton("Flash stable", {}, Anchored(Place::BottomLeft, 240, ButtonHeight, 28, 33)) >>
                     view.UpdateStableFirmwareButton,
                 TextButton("Flash latest", {}, Anchored(Place::BottomRight, 240, ButtonHeight, 28, 33)) >>
                     view.UpdateLatestFirmwareButton,
                 Hidden);
}

Node HardwareDialogTemplate(HardwareDialog& view) {
    return {
        "HardwareDialogCanvas",
        Hidden,
        Canvas({.order = 0, .reference = {1280, 800}, .leastWidth = 764}) >> view.canvas,
        Node{"Behind", Stretched(), Image({.color = Behind})},
        Panel("HardwareDialog", Anchored(Place::Center, 740, 476), 32, CloseDisc(view.CloseButton, 24, 22),
              Node{"Hubs", Stretched({28, 28, 28, 96}), Image({.color = Hex(0, 0)}), ClipRectangle(),
                   Common::DraggableScrollRect() >> view.ScrollRect,
                   Node{"Rows", Docked(Place::Top, 0), Column({.spacing = 16, .expandWidth = true})}}),
        Build(HardwareDeviceInfoTemplate) >> view.HardwareDeviceInfo,
    };
}

} // namespace

// The flash buttons read `voxaDevice` at the time of the click, so they act on the hub passed to
// the latest `Open`.
void HardwareDeviceInfo::Created() {
    CloseButton->Clicked.Add(this, [this] { GetObject().SetActive(false); });
    UpdateStableFirmwareButton->Clicked.Add(this, [this] { DeviceFlasher::UpdateFirmwareStable(voxaDevice); });
    UpdateLatestFirmwareButton->Clicked.Add(this, [this] { DeviceFlasher::UpdateFirmwareLastest(voxaDevice); });
    DeviceFlasher::ShowProgress(*UpdateFirmwareProgressText);
}

void HardwareDeviceInfo::Open(DevicePtr device) {
    voxaDevice = std::move(device);
    // The lines are filled in even without a hub, but only a hub makes the panel appear. If the
    // panel is already open, it stays open and shows the message.
    HardwareInfo::Fill(*HardwareInfoContainer, voxaDevice ? &voxaDevice->DeviceInfo() : nullptr);
    if (voxaDevice)
        GetObject().SetActive(true);
}

void HardwareDialog::Created() {
    CloseButton->Clicked.Add(this, [this] { Close(true); });
    ScrollRect->OnRefreshActivated.Add(this, [this] { CleanUp(); });
    ScrollRect->OnNewElementOrder.Add(this, &HardwareDialog::HandleNewOrder);
}

void HardwareDialog::Open(Request newRequest) {
    request = std::move(newRequest);
    GetObject().SetActive(true);
    // Addresses count from 0, so with 4 allowed hubs the last row that can be dragged has the
    // index 3.
    ScrollRect->SetMaxDraggableIndex(request.deviceAddressLookup->GetMaxAllowedDevices() - 1);
    // Dropping the former connections first keeps a second `Open` without a `Close` from handling
    // each event twice.
    subscriptions.clear();
    subscriptions.push_back(request.deviceAddressLookup->OnNewAddress.Connect(this, [this] { OrderRows(); }));
    subscriptions.push_back(
        voxaDeviceManager->OnDeviceStateUpdated.Connect(this, [this](auto& device, auto oldState, auto newState) {
            HandleDeviceStateUpdated(device, oldState, newState);
        }));
    for (auto& id : request.deviceAddressLookup->AllKnownDeviceIds())
        if (auto device = voxaDeviceManager->FindVoxaDevice(id))
            Add(device);
    // Runs after the known hubs have got their rows, because it looks for missing hubs only among
    // the rows. It also adds the hubs that are waiting for a connection.
    CleanUp();
    RestartScanning();
}

void HardwareDialog::Close(bool closedByUser) {
    // A hidden dialog has nothing to close. This also ends the round trip after the user closes
    // the dialog: ending the interaction calls `Close(false)` again, which must find the dialog
    // inactive, so the interaction is ended last.
    if (!GetObject().IsActiveSelf())
        return;
    subscriptions.clear();
    voxaDeviceManager->StopScanning();
    for (auto& [id, row] : std::exchange(displayedDevices, {}))
        row->GetObject().Destroy();
    GetObject().SetActive(false);
    // The callback is taken out of the request before it is called, so it runs at most once for
    // each `Open`.
    if (auto closed = std::exchange(request.onDialogClose, nullptr))
        closed();
    if (closedByUser)
        InteractionLifespan::SetInteraction(nullptr);
}

void HardwareDialog::Add(const DevicePtr& device) {
    if (!request.isAllowedToConnect(*device) &&
        !FeatureManager::Instance->FeatureIsEnabled(Feature::ConnectToAllTypesOfDevices))
        return;
    // A new ID creates an empty entry here, which is how a new hub is told from one that has a
    // row. A hub that is found again keeps its row, which only gets the new device object.
    auto& row = displayedDevices[device->DeviceID()];
    log.Debug("HardwareDialog ", row ? "updating" : "adding", " device: ", device->DeviceID());
    if (!row) {
        auto built = Build(HardwareDeviceTemplate);
        row = built.view;
        // The content takes over the built row and the map just refers to it. Removing a row
        // therefore takes both erasing the entry and destroying the object.
        ScrollRect->Content()->AddChild(built.Take());
        // Has to come before `SetDevice`, which draws the row at once and needs what is passed
        // here.
        row->Initialize(*voxaDeviceManager, *request.deviceAddressLookup, request.multiDeviceSupport);
        ScrollRect->AddElement(*row, request.deviceAddressLookup->TryLookupDeviceAddress(*device));
    }
    row->SetDevice(device);
}

// Sorts the rows by the addresses of their hubs. Hubs without an address come last.
void HardwareDialog::OrderRows() {
    // Hubs without an address share the same key, hence a multimap. They keep the order in which
    // they are inserted, which is that of their device IDs. Hubs with the addresses 1, none and 0
    // end up in the order 0, 1, none.
    std::multimap<int, HardwareDeviceView*> sorted;
    for (auto& [id, row] : displayedDevices)
        sorted.emplace(request.deviceAddressLookup->TryLookupDeviceAddress(*row->Device())
                           .value_or(std::numeric_limits<int>::max()),
                       row.Get());
    std::size_t place = 0;
    for (auto& [address, row] : sorted)
        ScrollRect->SetSiblingIndex(*row, place++);
}

// Gives the hubs new addresses after the user has moved a row. The hub in the first row gets the address 0. If there
// are more hubs than addresses, the last hubs get none.
void HardwareDialog::HandleNewOrder(const std::vector<Common::DraggableView*>& rows) {
    // The size of the map is the next free address, because each row adds one entry until the
    // limit is reached. With 2 addresses and the rows A, B, C, the result is 0 for A and 1 for B,
    // and C is left out.
    std::map<int, std::string> order;
    for (auto row : rows)
        if (int place = static_cast<int>(order.size()); place < request.deviceAddressLookup->GetMaxAllowedDevices())
            order[place] = static_cast<HardwareDeviceView*>(row)->Device()->DeviceID();
    request.deviceAddressLookup->SetVoxaDeviceOrder(order);
}

// Removes hubs that are switched off or out of range. Some of them may stay in the list until other hubs have gone,
// too. Then adds a row for each hub that can be connected.
void HardwareDialog::CleanUp() {
    auto& lookup = *request.deviceAddressLookup;
    // The highest address comes first, and the loop below stops at the first hub that is still
    // there, so removing hubs leaves no gap below one that stays. If the hubs at 0 and 2 are gone
    // but the one at 1 is connected, only 2 is removed; 0 has to wait for 1. Hubs without an
    // address count as 0.
    std::multimap<int, DevicePtr, std::greater<>> devices;
    for (auto& [id, row] : displayedDevices)
        devices.emplace(lookup.TryGetAddressForVoxaDevice(*row->Device()).value_or(0), row->Device());
    std::vector<std::string> gone;
    for (auto& [address, device] : devices) {
        if (device->State() != DeviceState::DisconnectedNotAdvertising)
            break;
        gone.push_back(device->DeviceID());
    }
    lookup.RemoveDevices(gone);
    // The lookup decides which rows go, not the list `gone`: a row also disappears if its hub has
    // lost its address in some other way.
    std::erase_if(displayedDevices, [&](auto& entry) {
        bool isGone = !lookup.DeviceHasAnAddress(entry.second->Device().get());
        if (isGone)
            entry.second->GetObject().Destroy();
        return isGone;
    });
    for (auto& device : voxaDeviceManager->DevicesInState(DeviceState::DisconnectedAdvertising, true))
        Add(device);
}

// The rows redraw themselves through their own subscriptions, so only the list and the scan are
// handled here. Nothing is done while a hub is getting ready, because `Scan` would not scan then
// anyway.
void HardwareDialog::HandleDeviceStateUpdated(Voxa::IVoxaDevice& device, DeviceState oldState, DeviceState newState) {
    log.Debug("Updated device state for ", device.DeviceID(), ", old = ", oldState, ", new = ", newState);
    if (newState == DeviceState::DisconnectedAdvertising)
        Add(device.Self());
    else if (!IsGettingReady(newState))
        RestartScanning();
}

void HardwareDialog::RestartScanning() {
    // Stopping the waiting routine means that several changes in quick succession lead to one
    // scan, two seconds after the last of them.
    StopRoutine(scanRoutine);
    scanRoutine = StartRoutine(Scan(this));
}

Routine HardwareDialog::Scan(Ref<HardwareDialog> dialog) {
    co_await Seconds(2);
    auto& manager = *dialog->voxaDeviceManager;
    // The state is read after the wait, because a scan may have been started elsewhere in the
    // meantime.
    auto state = manager.ScanState();
    if (state == DeviceManagerState::Scanning || state == DeviceManagerState::ScanRequested)
        co_return;
    // Does not scan while a hub is connecting. This routine is started again when the hub is connected, switched
    // off or out of range.
    if (std::ranges::none_of(manager.Devices(), [](auto& device) { return IsGettingReady(device->State()); }))
        manager.Scan();
}

void HardwareDialogFactory::TearDown() {
    if (!currentDialog)
        return;
    // Closing first drops the subscriptions and rows, stops the scan and tells whoever opened the
    // dialog. Passing false leaves the current interaction alone.
    currentDialog->Close(false);
    currentDialog->GetObject().Destroy();
}

HardwareDialog& HardwareDialogFactory::GetHardwareDialog(Voxa::IVoxaDeviceManager& manager, int sortingOrder) {
    if (!currentDialog)
        currentDialog = Instantiate(HardwareDialogTemplate, World::Current().Persistent());
    // Set on each call, since the dialog outlives a single use and `Open` already needs the
    // manager.
    currentDialog->voxaDeviceManager = &manager;
    currentDialog->canvas->SetSortingOrder(sortingOrder);
    return *currentDialog;
}

void HardwareDialogLifeSpan::BeginLifespan() {
    if (AudioRecorder::Instance)
        AudioRecorder::Instance->CloseAudioRecorder(false, false);
    dialog = HardwareDialogFactory::Instance->GetHardwareDialog(*DeviceConnection::Current().DeviceManager, 18);
    // The request is moved into the dialog, so an interaction can open the dialog with it only
    // once.
    dialog->Open(std::move(request));
}

void HardwareDialogLifeSpan::EndLifespan() {
    if (dialog)
        dialog->Close(false);
}

} // namespace Programming
