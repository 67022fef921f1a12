/*
 * Puts a real VoxaDevice on top of a BleDeviceStub, with a host that records new states and
 * disconnect reasons as text. Tests pass messages in with Hear, then read what the hub sent with
 * Sent and what the host heard with Told. Both empty their record, so a call covers only the time
 * since the one before. Storage is pointed at a temporary folder before the hub is made and is
 * reset after the hub has unsubscribed.
 */
#pragma once

#include "BleDeviceStub.h"
#include "devicesdk/IOADClient.h"
#include "devicesdk/device/VoxaDevice.h"
#include "engine/services/Storage.h"
#include "tests/engine/Stage.h"
#include "tests/engine/TemporaryFolder.h"
#include "tests/foundation/LogRecorder.h"

#include <gmock/gmock.h>

// Tests a hub object whose messages come from the test.
class HubStage : public Stage {
protected:
    using Texts = std::vector<std::string>;
    static constexpr std::uint8_t Hub64 = 0x40, Hub65 = 0x41, Hub66 = 0x42, Hub128 = 0x80;

    // Members are destroyed in reverse order, so the folder still exists while the hub is being
    // destroyed.
    const TemporaryFolder folder;
    LogRecorder log;
    struct Host : Engine::Component, Voxa::IVoxaDeviceHost {
        Voxa::VoxaDeviceConfig config;
        Texts told;

        const Voxa::VoxaDeviceConfig& Config() const override { return config; }
        Engine::Component& Runner() override { return *this; }
        void HandleDeviceStateUpdated(Voxa::IVoxaDevice&, Voxa::DeviceState, Voxa::DeviceState newState) override {
            told.push_back(ToText(newState));
        }
        void DeviceDidDisconnect(Voxa::IVoxaDevice&, Voxa::DeviceDisconnectReason reason) override {
            told.push_back(ToText(reason));
        }
        std::shared_ptr<Voxa::IOADClient> MakeOADClient(const std::shared_ptr<Ble::IBleDevice>&) override {
            return nullptr;
        }
    };
    Host& host = NewObject("Manager").Add<Host>();
    std::shared_ptr<BleDeviceStub> ble = std::make_shared<BleDeviceStub>();
    std::shared_ptr<Voxa::VoxaDevice> hub;

    HubStage() {
        Engine::Storage::SetCurrent({nullptr, folder / "data", folder / "cache"});
        MakeHub();
    }
    ~HubStage() override {
        // A test may have reset the hub itself.
        if (hub)
            hub->Unsubscribe();
        Engine::Storage::SetCurrent({});
    }

    void MakeHub() {
        hub = Engine::Make<Voxa::VoxaDevice>(ble, static_cast<Voxa::IVoxaDeviceHost&>(host));
        hub->Subscribe();
    }
    void Connect(std::uint8_t type = Hub128) {
        // The type is advertised before the connection comes up, so the hub can already know its
        // type when it connects.
        ble->Advertise({0, type});
        ble->Become(Ble::DeviceConnectionState::Connected);
    }
    void Hear(const Voxa::VoxaMessage& message) { HearBytes(Voxa::UnparseMessage(message)); }
    void HearBytes(Ble::ByteView packet) {
        ble->Receive(Ble::Constants::HUBKIT::V3_SERVICE, Ble::Constants::HUBKIT::V3_CHARACTERISTIC, packet);
    }
    // Returns the messages to the hub since the last call as hexadecimal text, without the bytes for length and hub.
    Texts Sent() {
        Texts sent;
        // A packet 05-00-01-02-05 is returned as "01-02-05". Each packet must have at least the
        // two bytes that are cut off.
        for (auto& packet : std::exchange(ble->packets, {}))
            sent.push_back(Ble::ToText(Ble::ByteView(packet.data).subspan(2)));
        return sent;
    }
    Texts Told() { return std::exchange(host.told, {}); }
};
