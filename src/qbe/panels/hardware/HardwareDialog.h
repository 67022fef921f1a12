#pragma once

#include "HardwareDeviceView.h"
#include "foundation/managers/IManager.h"
#include "foundation/ui/lists/DraggableScrollRect.h"
#include "qbe/views/Interaction.h"

#include <map>

namespace Programming {

// Shows developers the properties of a hub, and lets them flash its firmware.
class HardwareDeviceInfo final : public Engine::Component {
public:
    Engine::Ref<Engine::Object> HardwareInfoContainer;
    Engine::Ref<Engine::Button> CloseButton, UpdateStableFirmwareButton, UpdateLatestFirmwareButton;
    Engine::Ref<Engine::Text> UpdateFirmwareProgressText;

    void Created() override;
    void Open(DevicePtr device);

private:
    DevicePtr voxaDevice;
};

// The canvas's own list of hubs, which scans for hubs while it is open. No screen of the app opens it, because the app
// has its connection center.
class HardwareDialog final : public Engine::Component {
public:
    struct Request {
        std::function<void()> onDialogClose;
        std::function<bool(const Voxa::IVoxaDevice&)> isAllowedToConnect;
        std::function<bool()> multiDeviceSupport;
        Engine::Ref<Voxa::IDeviceAddressLookup> deviceAddressLookup;
    };

    Engine::Ref<Common::DraggableScrollRect> ScrollRect;
    Engine::Ref<Engine::Button> CloseButton;
    Engine::Ref<Programming::HardwareDeviceInfo> HardwareDeviceInfo;
    Engine::Ref<Engine::Canvas> canvas;
    Voxa::IVoxaDeviceManager* voxaDeviceManager = nullptr;

    void Created() override;
    void Open(Request newRequest);
    // Closes the dialog. If the user has closed it, also ends the `HardwareDialogLifeSpan`, the interaction that has
    // opened the dialog.
    void Close(bool closedByUser);
    void OpenHardwareDeviceInfo(DevicePtr device) { HardwareDeviceInfo->Open(std::move(device)); }

private:
    void Add(const DevicePtr& device);
    void OrderRows();
    void HandleNewOrder(const std::vector<Common::DraggableView*>& rows);
    void CleanUp();
    void HandleDeviceStateUpdated(Voxa::IVoxaDevice& device, Voxa::DeviceState oldState, Voxa::DeviceState newState);
    void RestartScanning();
    static Engine::Routine Scan(Engine::Ref<HardwareDialog> dialog);

    Request request;
    std::map<std::string, Engine::Ref<HardwareDeviceView>> displayedDevices;
    std::vector<Engine::Connection> subscriptions;
    Engine::RoutineHandle scanRoutine;
};

// Creates the dialog when it is first needed, and returns the same dialog from then on.
class HardwareDialogFactory final : public Engine::Trackable, public Common::IManager {
public:
    inline static Engine::Ref<HardwareDialogFactory> Instance;

    void Initialize(const Common::ManagerBundle*) override { Instance = this; }
    void TearDown() override;

    HardwareDialog& GetHardwareDialog(Voxa::IVoxaDeviceManager& manager, int sortingOrder);

private:
    Engine::Ref<HardwareDialog> currentDialog;
};

// Opens the dialog when this interaction begins, and closes it when the interaction ends.
class HardwareDialogLifeSpan final : public InteractionLifespan {
public:
    explicit HardwareDialogLifeSpan(HardwareDialog::Request newRequest) : request(std::move(newRequest)) {}
    void BeginLifespan() override;
    void EndLifespan() override;

private:
    HardwareDialog::Request request;
    Engine::Ref<HardwareDialog> dialog;
};

} // namespace Programming
