#include "DeviceOverviewPresenter.h"

#include "engine/core/Text.h"
#include "engine/scene/World.h"

#include <cmath>
#include <limits>

namespace Connection {

using Voxa::DeviceState;

namespace {

struct StateOverride {
    DeviceState shown, whenSet;
};
std::map<std::string, StateOverride> stateOverrides; // by device ID

DeviceState ShownState(const Voxa::IVoxaDevice& device) {
    auto found = stateOverrides.find(device.DeviceID());
    if (found == stateOverrides.end())
        return device.State();
    if (found->second.whenSet == device.State())
        return found->second.shown;
    stateOverrides.erase(found);
    return device.State();
}

} // namespace

void VoxaDeviceLink::Link(DevicePtr newDevice) {
    subscriptions.clear();
    device = std::move(newDevice);
    auto refreshOn = [this](auto& event) {
        subscriptions.push_back(event.Connect(this, [this](auto&&...) { UpdateView(); }));
    };
    refreshOn(device->OnAlertStateUpdated);
    refreshOn(device->OnDeviceStateUpdated);
    refreshOn(device->OnBatteryLevelPercentageUpdated);
    refreshOn(device->OnDeviceWillDisconnect);
    subscriptions.push_back(device->OnButtonStateUpdated.Connect(this, [this](auto&, bool pressed) {
        if (view && pressed)
            view->SetPressedState(true);
        else
            UpdateView();
    }));
    subscriptions.push_back(device->OnNameUpdated.Connect(this, [this](auto&, const std::string& name) {
        if (view)
            view->UpdateName(name);
    }));
    subscriptions.push_back(device->OnDeviceWillSwitchOff.Connect(this, [this](auto& leaving) {
        leaving.SetWillShutdown(true);
        UpdateView();
    }));
}

void VoxaDeviceLink::SetDeviceView(DeviceView& newView) {
    RemoveView();
    view = newView;
    newView.OnClicked.Add(this, [this] { OnConnectClicked(*this); });
    newView.OnDisconnectClicked.Add(this, [this] { OnDisconnectClicked(*this); });
    newView.OnUserUpdatedDeviceName.Add(this, [this](const std::string& name) { UserUpdatedDeviceName(name); });
    newView.SetSprite(sprite);
    SetAddress(address);
    UpdateView();
}

void VoxaDeviceLink::RemoveView() {
    if (auto old = std::exchange(view, {}))
        old->GetObject().Destroy();
}

void VoxaDeviceLink::UpdateView() const {
    if (!view)
        return;
    auto& firmware = device->DeviceInfo().FirmwareRevision;
    view->UpdateView(device->DeviceName(), ShownState(*device), device->IsBootLoader(),
                     static_cast<float>(device->BatteryLevel()), device->IsAlertHigh(Voxa::HubAlertType::LowVoltage),
                     firmware.IsEmptyRevision() ? "" : ToText(firmware));
}

void VoxaDeviceLink::SetAddress(std::optional<int> newAddress) {
    address = newAddress;
    if (!view)
        return;
    view->UpdateIndex(address ? std::optional(*address + 1) : std::nullopt);
    view->ShowIndex(showAddress);
}

void VoxaDeviceLink::ShowAddress(bool show) {
    showAddress = show;
    SetAddress(address);
}

void VoxaDeviceLink::UserUpdatedDeviceName(const std::string& name) const {
    // A hub cannot be renamed while it is disconnected or in its bootloader.
    bool takesName = device->State() == DeviceState::InterrogationFinished && !device->IsBootLoader();
    if (takesName && !Engine::Trim(name).empty() && device->IsValidDeviceNameLength(name))
        device->UpdateDeviceName(name);
    UpdateView(); // if the new name was rejected, shows the current one again
}

IConnectionCenterView* DeviceOverviewPresenter::MakeView() {
    // The rows belong to the previous window, which may still be closing. The new window gets new rows.
    for (auto& link : deviceLinks)
        link->RemoveView();
    auto built = Engine::Build(DeviceOverviewTemplate);
    overview = built.view;
    overview->SetLocalizedTextProvider(texts);
    Engine::World::Current().Scene().AddChild(built.Take());
    return overview.Get();
}

void DeviceOverviewPresenter::Activate(IConnectionHandler& newHandler) {
    if (!handler)
        foundDevices = newHandler.OnDeviceFound.Connect(this, [this](auto& device) { CreateOrUpdateDevice(device); });
    handler = &newHandler;
    if (!IsActivated())
        ConnectionCenterPresenter::Activate();
    if (!IsShowing())
        Show([this] { HandleShown(); });
}

void DeviceOverviewPresenter::HandleShown() {
    if (!overview)
        return; // the window could not be created
    subscriptions.clear();
    auto on = [this](auto& event, auto act) { subscriptions.push_back(event.Connect(this, std::move(act))); };
    on(overview->CloseButtonClicked, [this] { Deactivate(); });
    on(overview->RefreshRequested, [this] { Refresh(); });
    on(overview->list->OnNewElementOrder, [this](auto& rows) { HandleNewOrder(rows); });
    on(overview->list->DraggingBegan, [this] { scrollViewIsBeingDragged = true; });
    on(overview->list->DraggingEnded, [this] { scrollViewIsBeingDragged = false; });
    on(handler->GetDeviceAddressLookup().OnNewAddress, [this] { UpdatePositions(); });
    for (auto& device : handler->GetAllKnownVoxaDevices())
        CreateOrUpdateDevice(device);
    Refresh();
}

void DeviceOverviewPresenter::Deactivate(std::function<void()> onDeactivated) {
    auto self = HoldSelf();
    subscriptions.clear();
    scrollViewIsBeingDragged = false;
    ConnectionCenterPresenter::Deactivate(std::move(onDeactivated));
}

void DeviceOverviewPresenter::OverrideState(const DevicePtr& device, DeviceState overrideState) {
    stateOverrides[device->DeviceID()] = {overrideState, device->State()};
    CreateOrUpdateDevice(device);
}

void DeviceOverviewPresenter::CreateOrUpdateDevice(const DevicePtr& device) {
    if (!overview || !IsShowing())
        return; // `HandleShown` adds all hubs when the list is opened
    auto isSame = [&](auto& link) { return link->Device()->DeviceID() == device->DeviceID(); };
    auto found = std::ranges::find_if(deviceLinks, isSame);
    if (found == deviceLinks.end()) {
        found = deviceLinks.insert(deviceLinks.end(),
                                   std::make_unique<VoxaDeviceLink>(device, sprites->GetSprite(device->Type())));
        auto& link = **found;
        link.OnConnectClicked.Add(this, [this](VoxaDeviceLink& clicked) {
            // Ignores taps just after rows have moved. Otherwise a double tap would also connect the hub whose row
            // takes the place of the tapped one. If the rows have moved because of a tap, each further tap at the same
            // place prolongs this, because children tap more than twice. But only for two seconds: a user who still
            // taps then wants to connect the hub that is there now.
            double now = Engine::Clock::Current().UnscaledTime();
            auto row = clicked.View()->Rect().WorldArea();
            bool isFurtherTap = now < tapRestEnd && std::abs(row.y - tappedRow.y) < row.height;
            if (isFurtherTap)
                tapRestEnd = std::min(now + 0.5, rowsMovedByTapAt + 2);
            if (isFurtherTap || scrollViewIsBeingDragged || overview->HaveRowsJustMoved() ||
                clicked.Device()->State() == DeviceState::InterrogationFinished)
                return;
            RequestConnectToDevice(clicked.Device());
            if (overview && overview->HaveRowsJustMoved()) {
                rowsMovedByTapAt = now;
                tapRestEnd = now + 0.5;
                tappedRow = row;
                overview->list->SetVerticalPosition(1); // because the row has moved to the top
            }
        });
        link.OnDisconnectClicked.Add(this, [this](VoxaDeviceLink& clicked) {
            if (!scrollViewIsBeingDragged)
                RequestDisconnectFromDevice(clicked.Device());
        });
        // In its bootloader, a hub appears as a different device. Once this device has gone, it does not come back, so
        // its row is removed.
        if (device->IsBootLoader())
            device->OnDeviceStateUpdated.Add(this, [this](auto& gone, auto, DeviceState state) {
                if (state == DeviceState::DisconnectedNotAdvertising)
                    RemoveLink(gone);
            });
    }
    auto& link = **found;
    if (link.Device() != device) {
        link.RemoveView();
        link.Link(device);
    }
    if (!link.View()) {
        link.SetDeviceView(overview->CreateRow());
        UpdatePositions(); // sorts the new row into the list by the hub's current address
    }
    link.UpdateView();
    if (device->State() == DeviceState::InterrogationFinished)
        link.View()->TeaseDisconnect();
}

void DeviceOverviewPresenter::RemoveLink(const Voxa::IVoxaDevice& device) {
    std::erase_if(deviceLinks, [&](auto& link) {
        if (link->Device().get() != &device)
            return false;
        RemoveRow(*link);
        return true;
    });
}

void DeviceOverviewPresenter::RemoveRow(VoxaDeviceLink& link) {
    if (!link.View())
        return;
    link.RemoveView();
    if (overview)
        overview->CloseGap();
}

void DeviceOverviewPresenter::UpdatePositions() {
    auto& lookup = handler->GetDeviceAddressLookup();
    std::vector<VoxaDeviceLink*> sorted;
    for (auto& link : deviceLinks) {
        link->SetAddress(lookup.TryLookupDeviceAddress(*link->Device()));
        sorted.push_back(link.get());
    }
    std::ranges::stable_sort(sorted, {},
                             [](auto link) { return link->Address().value_or(std::numeric_limits<int>::max()); });
    auto addressed = std::ranges::count_if(sorted, [](auto link) { return link->Address().has_value(); });
    std::size_t place = 0;
    for (auto link : sorted) {
        if (link->View())
            overview->PlaceRow(*link->View(), place++);
        link->ShowAddress(addressed > 1 && link->Address());
    }
    UpdateMaxDraggableIndex();
}

void DeviceOverviewPresenter::Refresh() {
    if (!overview)
        return;
    UpdatePositions();
    for (auto& link : deviceLinks)
        if (link->Device()->State() == DeviceState::DisconnectedNotAdvertising && !link->Address())
            RemoveRow(*link);
    OrderDeviceAddressLookup();
    UpdateMaxDraggableIndex();
}

void DeviceOverviewPresenter::HandleNewOrder(const std::vector<Common::DraggableView*>& rows) {
    int next = 0;
    for (auto row : rows)
        for (auto& link : deviceLinks)
            if (link->View() == row && link->Address())
                link->SetAddress(next++);
    OrderDeviceAddressLookup();
    UpdatePositions(); // if the dragged hub has lost its address, moves it below the hubs that have one
}

void DeviceOverviewPresenter::OrderDeviceAddressLookup() const {
    std::map<int, std::string> order;
    for (auto& link : deviceLinks)
        if (link->View() && link->Address())
            order[*link->Address()] = link->Device()->DeviceID();
    handler->GetDeviceAddressLookup().SetVoxaDeviceOrder(order);
}

// Lets the user drag only the hubs with an address, which come first in the list. The limit is the number of these
// hubs. Their addresses may have gaps, so the highest address would be too large.
void DeviceOverviewPresenter::UpdateMaxDraggableIndex() const {
    auto count = std::ranges::count_if(deviceLinks, [](auto& link) { return link->View() && link->Address(); });
    if (overview)
        overview->list->SetMaxDraggableIndex(static_cast<int>(std::max<std::ptrdiff_t>(count, 1)) - 1);
}

} // namespace Connection
