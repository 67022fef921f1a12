#pragma once

#include "DeviceOverviewView.h"
#include "connectioncenter/flow/ConnectionCenterPresenter.h"

namespace Connection {

// Binds one hub to its row in the list.
class VoxaDeviceLink final : public Engine::Trackable {
public:
    VoxaDeviceLink(DevicePtr newDevice, SpritePtr newSprite) : sprite(std::move(newSprite)) {
        Link(std::move(newDevice));
    }

    const DevicePtr& Device() const { return device; }
    // Replaces the device with a new object for the same hub.
    void Link(DevicePtr newDevice);

    DeviceView* View() const { return view.Get(); }
    void SetDeviceView(DeviceView& newView);
    void RemoveView();
    void UpdateView() const;

    const std::optional<int>& Address() const { return address; } // 0 for the first hub
    void SetAddress(std::optional<int> newAddress);
    void ShowAddress(bool show);

    Engine::Event<VoxaDeviceLink&> OnConnectClicked;
    Engine::Event<VoxaDeviceLink&> OnDisconnectClicked;

private:
    void UserUpdatedDeviceName(const std::string& name) const;

    DevicePtr device;
    const SpritePtr sprite;
    std::vector<Engine::Connection> subscriptions;
    Engine::Ref<DeviceView> view;
    std::optional<int> address;
    bool showAddress = false;
};

// The presenter of the list of hubs. Hubs with an address come first, in the order of their addresses. The user can
// change this order by dragging.
class DeviceOverviewPresenter final : public IDeviceOverviewPresenter {
public:
    DeviceOverviewPresenter(const Common::ILocalizedTextProvider& newTexts,
                            std::shared_ptr<const IDeviceSpriteProvider> newSprites)
        : texts(newTexts), sprites(std::move(newSprites)) {}

    void Activate(IConnectionHandler& newHandler) override;
    void Deactivate(std::function<void()> onDeactivated = {}) override;
    // Shows this state in the hub's row until the hub's real state changes.
    void OverrideState(const DevicePtr& device, Voxa::DeviceState overrideState);

protected:
    IConnectionCenterView* MakeView() override;

private:
    void HandleShown();
    void CreateOrUpdateDevice(const DevicePtr& device);
    void RemoveLink(const Voxa::IVoxaDevice& device);
    void RemoveRow(VoxaDeviceLink& link);
    void UpdatePositions();
    void Refresh();
    void HandleNewOrder(const std::vector<Common::DraggableView*>& rows);
    void OrderDeviceAddressLookup() const;
    void UpdateMaxDraggableIndex() const;

    const Common::ILocalizedTextProvider& texts;
    const std::shared_ptr<const IDeviceSpriteProvider> sprites;
    IConnectionHandler* handler = nullptr;
    Engine::Connection foundDevices;
    std::vector<Engine::Connection> subscriptions; // end when the window is closed
    Engine::Ref<DeviceOverviewView> overview;
    // Contains one link for each hub, in the order in which the hubs were first reported.
    std::vector<std::unique_ptr<VoxaDeviceLink>> deviceLinks;
    bool scrollViewIsBeingDragged = false;
    double rowsMovedByTapAt = 0, tapRestEnd = 0;
    Engine::Area tappedRow; // where the row was when a tap on it moved the rows
};

} // namespace Connection
