#pragma once

#include "devicesdk/IVoxaDevice.h"

// A hub and its services without anything behind them: plain values to set, and the requests that were made.
struct FakeVoxaService : Voxa::IVoxaService {
    std::string name = "Fake";
    Voxa::ServiceState state = Voxa::ServiceState::Connected;
    Voxa::VoxaConnectInfo info;
    Engine::Ref<Voxa::IVoxaDevice> device;
    Voxa::VoxaAttachedIOModeInformation modes;
    std::vector<Voxa::VoxaValue> values;
    std::vector<int> requestedModes;
    std::vector<Completion> commands;

    FakeVoxaService(int port, Voxa::IOType type) {
        info.PortID = port;
        info.Type = type;
    }

    const std::string& ServiceName() const override { return name; }
    Voxa::ServiceState State() const override { return state; }
    const Voxa::VoxaConnectInfo& ConnectInfo() const override { return info; }
    Voxa::IVoxaDevice& Device() const override { return *device; }
    const Voxa::VoxaAttachedIOModeInformation& ModeInformation() const override { return modes; }
    const Voxa::VoxaModeInformation* ModeInformationForModeNo(int mode) const override {
        return FindMode([=](auto& info_) { return info_.Number == mode; });
    }
    const Voxa::VoxaModeInformation* ModeInformationForModeName(std::string_view modeName) const override {
        return FindMode([=](auto& info_) { return info_.Name == modeName; });
    }
    const Voxa::VoxaInputFormat* InputFormat() const override { return nullptr; }
    const Voxa::VoxaInputFormatCombined* InputFormatCombined() const override { return nullptr; }
    const Voxa::VoxaValue* ValueForMode(int mode) const override {
        for (auto& value : values)
            if (value.Mode == mode)
                return &value;
        return nullptr;
    }
    Voxa::VoxaInputFormat DefaultInputFormat() const override { return {info.PortID, info.Type}; }
    void UpdateInputFormat(const Voxa::VoxaInputFormat& format) override { requestedModes.push_back(format.Mode); }
    void UpdateCurrentInputFormatWithNewMode(int mode) override { requestedModes.push_back(mode); }
    void AddCombinedMode(int mode, int) override { requestedModes.push_back(mode); }
    void ActivateCombinedModes() override {}
    void ResetCombinedModesConfiguration() override {}
    void SendReadValueRequest() override {}
    void SendResetStateRequest() override {}
    void SendCommand(const Voxa::VoxaServiceCommand&, Completion completionAction) override {
        commands.push_back(std::move(completionAction));
    }

private:
    template <class Matches>
    const Voxa::VoxaModeInformation* FindMode(Matches matches) const {
        for (auto& mode : modes.AttachedIOModeInformation)
            if (matches(mode))
                return &mode;
        return nullptr;
    }
};

struct FakeVoxaDevice : Voxa::IVoxaDevice {
    std::string id = "hub", name = "Hub";
    Voxa::DeviceType type = Voxa::DeviceType::Hub128;
    Voxa::DeviceState state = Voxa::DeviceState::InterrogationFinished;
    Voxa::VoxaDeviceInfo deviceInfo;
    Voxa::VoxaManufacturerData manufactureData;
    bool bootLoader = false, willShutdown = false, buttonPressed = false;
    int batteryLevel = 0, rssi = 0, networkId = -1;
    std::vector<Voxa::HubAlertType> highAlerts;
    ServiceList services;
    Voxa::IVoxaVirtualServiceManager* virtualServices = nullptr;
    std::vector<Voxa::BehaviourType> behaviours;
    std::vector<std::string> requests;

    explicit FakeVoxaDevice(Voxa::DeviceType newType = Voxa::DeviceType::Hub128,
                            Voxa::VoxaRevision firmware = {1, 0, 0, 0})
        : type(newType) {
        deviceInfo.FirmwareRevision = firmware;
    }

    FakeVoxaService& AddService(int port, Voxa::IOType ioType) {
        auto service = std::make_shared<FakeVoxaService>(port, ioType);
        service->device = *this;
        services.push_back(service);
        return *service;
    }

    const std::string& DeviceID() const override { return id; }
    const std::string& DeviceName() const override { return name; }
    Voxa::DeviceSystemType SystemType() const override { return type.SystemType; }
    int SystemDeviceNumber() const override { return type.SystemDeviceNumber; }
    bool IsBootLoader() const override { return bootLoader; }
    Voxa::DeviceCompatibleProtocolSpecificationVersionType CompatibleProtocolSpecification() const override {
        return Voxa::DeviceCompatibleProtocolSpecificationVersionType::VQDeviceCompatibleProtocolVersionV3x;
    }
    Voxa::DeviceFunction SupportedFunctions() const override { return Voxa::DeviceFunction::Unknown; }
    Voxa::DeviceState State() const override { return state; }
    bool WillShutdown() const override { return willShutdown; }
    void SetWillShutdown(bool newWillShutdown) override { willShutdown = newWillShutdown; }
    const Voxa::VoxaDeviceInfo& DeviceInfo() const override { return deviceInfo; }
    const Voxa::VoxaManufacturerData& ManufactureData() const override { return manufactureData; }
    bool ButtonPressed() const override { return buttonPressed; }
    int BatteryLevel() const override { return batteryLevel; }
    int RSSIValue() const override { return rssi; }
    int HubCalculatedRSSIValue() const override { return rssi; }
    int WriteMTUSize() const override { return -1; }
    int LastConnectedNetworkId() const override { return networkId; }
    bool IsAlertHigh(Voxa::HubAlertType alert) const override {
        return std::find(highAlerts.begin(), highAlerts.end(), alert) != highAlerts.end();
    }
    bool IsValidDeviceNameLength(std::string_view newName) const override {
        return !newName.empty() && newName.size() <= 14;
    }
    void UpdateDeviceName(std::string_view newName) override { requests.push_back("name " + std::string(newName)); }
    void SetConnectedNetworkID(int id_) override { requests.push_back("network " + std::to_string(id_)); }
    void EnableBusyIndication(bool enable) override { requests.push_back(enable ? "busy" : "not busy"); }
    void EnableValueUpdates(bool enable, Voxa::ValueEnableUpdateType what) override {
        requests.push_back((enable ? "enable " : "disable ") + ToText(what));
    }
    void UpdateValueForType(Voxa::ValueUpdateType what) override { requests.push_back("update " + ToText(what)); }
    void ResetValueForType(Voxa::ValueResetType what) override { requests.push_back("reset " + ToText(what)); }
    void SetupVirtualMotorPair(int port1, int port2) override {
        requests.push_back("pair " + std::to_string(port1) + " " + std::to_string(port2));
    }
    void DisconnectVirtualMotorPair(int port) override { requests.push_back("unpair " + std::to_string(port)); }
    ServiceList Services() const override { return services; }
    ServiceList InterternalServices() const override {
        return Where([](auto& service) { return service.IsInternalService(); });
    }
    ServiceList ExternalServices() const override {
        return Where([](auto& service) { return !service.IsInternalService(); });
    }
    std::shared_ptr<Voxa::IVoxaService> FindService(Voxa::IOType ioType, bool virtualConnection) const override {
        return First([=](auto& service) {
            return service.IoType() == ioType && service.ConnectInfo().VirtualConnection == virtualConnection;
        });
    }
    std::shared_ptr<Voxa::IVoxaService> FindService(int port) const override {
        return First([=](auto& service) { return service.ConnectInfo().PortID == port; });
    }
    std::shared_ptr<Voxa::IVoxaService> FindVirtualService(int port1, int port2) const override {
        return First([=](auto& service) {
            auto& info = service.ConnectInfo();
            return info.VirtualConnection && ((info.PortID1 == port1 && info.PortID2 == port2) ||
                                              (info.PortID1 == port2 && info.PortID2 == port1));
        });
    }
    Voxa::IVoxaVirtualServiceManager* VirtualServiceManger() const override { return virtualServices; }
    const std::vector<Voxa::BehaviourType>& DeviceBehaviours() const override { return behaviours; }
    void SetDeviceBehaviours(std::vector<Voxa::BehaviourType> newBehaviours) override {
        behaviours = std::move(newBehaviours);
    }

private:
    template <class Matches>
    ServiceList Where(Matches matches) const {
        ServiceList found;
        for (auto& service : services)
            if (matches(*service))
                found.push_back(service);
        return found;
    }
    template <class Matches>
    std::shared_ptr<Voxa::IVoxaService> First(Matches matches) const {
        auto found = Where(matches);
        return found.empty() ? nullptr : found.front();
    }
};
