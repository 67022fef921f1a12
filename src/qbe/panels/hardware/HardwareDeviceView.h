#pragma once

#include "devicesdk/IDeviceAddressLookup.h"
#include "devicesdk/IVoxaDeviceManager.h"
#include "engine/ui/Image.h"
#include "engine/ui/Template.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/TextField.h"
#include "foundation/ui/lists/DraggableView.h"

namespace Programming {

using DevicePtr = std::shared_ptr<Voxa::IVoxaDevice>;

// A hub in the list of `HardwareDialog`, which no screen of the app opens. A tap connects the hub. Dragging its grip to
// another row changes its address, the number by which programs refer to the hub.
class HardwareDeviceView final : public Common::DraggableView, public Engine::IPointerClick {
public:
    static constexpr float Height = 72;

    Engine::Ref<Engine::Image> Background, ReorderIcon, BatteryFrameImage, BatteryFillerImage, ConnectedStatusImage;
    Engine::Ref<Engine::Object> BatterySymbol;
    Engine::Ref<Engine::Button> DisconnectButton, EditButton;
    Engine::Ref<Engine::Text> DeviceNameText;
    Engine::Ref<Engine::TextField> DeviceNameInputField;

    void Initialize(Voxa::IVoxaDeviceManager& newManager, Voxa::IDeviceAddressLookup& newAddressLookup,
                    std::function<bool()> newMultiDeviceSupport);
    // Sets the hub that this row shows. If the hub is found again as a new object, call this function with that object.
    void SetDevice(DevicePtr device);
    const DevicePtr& Device() const { return currentDevice; }
    void UpdateView() const;
    void PointerClick(Engine::Pointer& pointer) override;

private:
    void UpdateBattery() const;
    bool MakeRoom() const;

    DevicePtr currentDevice;
    std::vector<Engine::Connection> subscriptions;
    Voxa::IVoxaDeviceManager* manager = nullptr;
    Engine::Ref<Voxa::IDeviceAddressLookup> addressLookup;
    std::function<bool()> multiDeviceSupport;
};
Engine::Node HardwareDeviceTemplate(HardwareDeviceView& view);

} // namespace Programming
