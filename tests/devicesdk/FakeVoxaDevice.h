/*
 * Stands in for a hub with attached services, for code that looks services up or reads their
 * connection data. A test makes the hub with a type and a firmware version, calls AddService for
 * each port and may then change the fields of the service it gets back. The lookups filter the
 * `services` list anew on each call, so they see such later changes. Commands and requests to a
 * service do nothing, and queries for its modes and values answer null.
 */
#pragma once

#include "devicesdk/device/VoxaDeviceStub.h"

// Fakes of a hub and its services, which only hold the values that a test has set.
struct FakeVoxaService : Voxa::IVoxaService {
    std::string name = "Fake";
    Voxa::VoxaConnectInfo info;
    // AddService sets this. A service that is made on its own needs it set before Device() is
    // called, because Device() dereferences it.
    Engine::Ref<Voxa::IVoxaDevice> device;
    Voxa::VoxaAttachedIOModeInformation modes;

    FakeVoxaService(int port, Voxa::IOType type) {
        info.PortID = port;
        info.Type = type;
    }

    const std::string& ServiceName() const override { return name; }
    Voxa::ServiceState State() const override { return Voxa::ServiceState::Connected; }
    const Voxa::VoxaConnectInfo& ConnectInfo() const override { return info; }
    Voxa::IVoxaDevice& Device() const override { return *device; }
    const Voxa::VoxaAttachedIOModeInformation& ModeInformation() const override { return modes; }
    const Voxa::VoxaModeInformation* ModeInformationForModeNo(int) const override { return nullptr; }
    const Voxa::VoxaModeInformation* ModeInformationForModeName(std::string_view) const override { return nullptr; }
    const Voxa::VoxaInputFormat* InputFormat() const override { return nullptr; }
    const Voxa::VoxaInputFormatCombined* InputFormatCombined() const override { return nullptr; }
    const Voxa::VoxaValue* ValueForMode(int) const override { return nullptr; }
    // Built from `info` on each call, so it follows a port or type that the test changes later.
    Voxa::VoxaInputFormat DefaultInputFormat() const override { return {info.PortID, info.Type}; }
    void UpdateInputFormat(const Voxa::VoxaInputFormat&) override {}
    void UpdateCurrentInputFormatWithNewMode(int) override {}
    void AddCombinedMode(int, int) override {}
    void ActivateCombinedModes() override {}
    void ResetCombinedModesConfiguration() override {}
    void SendReadValueRequest() override {}
    void SendResetStateRequest() override {}
    // The completion is not called, so a caller that waits for it gets no answer.
    void SendCommand(const Voxa::VoxaServiceCommand&, Completion) override {}
};

struct FakeVoxaDevice : Voxa::VoxaDeviceStub {
    Voxa::VoxaDeviceInfo deviceInfo;
    ServiceList services;

    explicit FakeVoxaDevice(Voxa::DeviceType newType = Voxa::DeviceType::Hub128,
                            Voxa::VoxaRevision firmware = {1, 0, 0, 0})
        : VoxaDeviceStub("hub", "Hub", 0) {
        // `type` is a member of a base class, so it cannot be set in the initializer list.
        type = newType;
        deviceInfo.FirmwareRevision = firmware;
    }

    // The list holds shared pointers, so the returned reference stays valid when more services are
    // added. Ports are not checked for duplicates; a search by port finds the one added first.
    FakeVoxaService& AddService(int port, Voxa::IOType ioType) {
        auto service = std::make_shared<FakeVoxaService>(port, ioType);
        service->device = *this;
        services.push_back(service);
        return *service;
    }

    const Voxa::VoxaDeviceInfo& DeviceInfo() const override { return deviceInfo; }
    ServiceList Services() const override { return services; }
    ServiceList InterternalServices() const override {
        // The fake does not override IsInternalService, so the interface's own rule decides which
        // services are internal.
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
        // The ports match in either order: a service with PortID1 = 0 and PortID2 = 1 is found by
        // (0, 1) and by (1, 0). A service that is not a virtual connection is passed over,
        // whatever its port pair says.
        return First([=](auto& service) {
            auto& info = service.ConnectInfo();
            return info.VirtualConnection && ((info.PortID1 == port1 && info.PortID2 == port2) ||
                                              (info.PortID1 == port2 && info.PortID2 == port1));
        });
    }

private:
    // Keeps the order in which the services were added, which First relies on.
    template <class Matches>
    ServiceList Where(Matches matches) const {
        ServiceList found;
        for (auto& service : services)
            if (matches(*service))
                found.push_back(service);
        return found;
    }
    // Gives null when nothing matches and the earliest added service when several do.
    template <class Matches>
    std::shared_ptr<Voxa::IVoxaService> First(Matches matches) const {
        auto found = Where(matches);
        return found.empty() ? nullptr : found.front();
    }
};
