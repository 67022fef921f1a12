#pragma once

#include "devicesdk/IVoxaDevice.h"

#include <stdexcept>

namespace Voxa {

// A hub without a connection, for tests. Most of its values can be set, and requests to it are not sent.
struct VoxaDeviceStub : IVoxaDevice {
    std::string id, name;
    DeviceType type{DeviceSystemType::VoxaSystem1, 0};
    DeviceState state = DeviceState::InterrogationFinished;
    bool bootLoader = false, willShutdown = false;
    int batteryLevel = 0, rssi = 0, hubCalculatedRssi = 0, networkId = 0;
    DeviceFunction supportedFunctions{};
    DeviceCompatibleProtocolSpecificationVersionType protocol{};

    VoxaDeviceStub(std::string newId, std::string newName, int newBatteryLevel)
        : id(std::move(newId)), name(std::move(newName)), batteryLevel(newBatteryLevel) {}

    const std::string& DeviceID() const override { return id; }
    const std::string& DeviceName() const override { return name; }
    DeviceSystemType SystemType() const override { return type.SystemType; }
    int SystemDeviceNumber() const override { return type.SystemDeviceNumber; }
    bool IsBootLoader() const override { return bootLoader; }
    DeviceCompatibleProtocolSpecificationVersionType CompatibleProtocolSpecification() const override {
        return protocol;
    }
    DeviceFunction SupportedFunctions() const override { return supportedFunctions; }
    DeviceState State() const override { return state; }
    bool WillShutdown() const override { return willShutdown; }
    void SetWillShutdown(bool newWillShutdown) override { willShutdown = newWillShutdown; }
    int BatteryLevel() const override { return batteryLevel; }
    int RSSIValue() const override { return rssi; }
    int HubCalculatedRSSIValue() const override { return hubCalculatedRssi; }
    int LastConnectedNetworkId() const override { return networkId; }

    const VoxaManufacturerData& ManufactureData() const override {
        static const VoxaManufacturerData none;
        return none;
    }
    int WriteMTUSize() const override { return 0; }
    bool IsAlertHigh(HubAlertType) const override { return false; }
    bool IsValidDeviceNameLength(std::string_view) const override { return true; }
    std::shared_ptr<IVoxaService> FindVirtualService(int, int) const override { return nullptr; }
    IVoxaVirtualServiceManager* VirtualServiceManger() const override { return nullptr; }
    const std::vector<BehaviourType>& DeviceBehaviours() const override {
        static const std::vector<BehaviourType> none;
        return none;
    }

    void UpdateDeviceName(std::string_view newName) override { name = newName; }
    void SetConnectedNetworkID(int) override {}
    void EnableBusyIndication(bool) override {}
    void EnableValueUpdates(bool, ValueEnableUpdateType) override {}
    void UpdateValueForType(ValueUpdateType) override {}
    void ResetValueForType(ValueResetType) override {}
    void SetupVirtualMotorPair(int, int) override {}
    void DisconnectVirtualMotorPair(int) override {}

    const VoxaDeviceInfo& DeviceInfo() const override { Refuse(); }
    bool ButtonPressed() const override { Refuse(); }
    ServiceList Services() const override { Refuse(); }
    ServiceList InterternalServices() const override { Refuse(); }
    ServiceList ExternalServices() const override { Refuse(); }
    std::shared_ptr<IVoxaService> FindService(IOType, bool) const override { Refuse(); }
    std::shared_ptr<IVoxaService> FindService(int) const override { Refuse(); }
    void SetDeviceBehaviours(std::vector<BehaviourType>) override { Refuse(); }

private:
    [[noreturn]] static void Refuse() { throw std::logic_error("A hub that is made up has none of this."); }
};

} // namespace Voxa
