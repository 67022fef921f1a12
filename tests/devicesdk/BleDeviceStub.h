/*
 * Drives a real Ble::BleDevice from a test: the helpers feed state, property and packet events in
 * through what the base class provides, while the overridden requests are written down instead of
 * being carried out. Property changes go through one record, `seen`, which is reported whole each
 * time, so changing one property leaves the others as they were. A request has no effect on the
 * state, so after Connect the test must itself call Become.
 */
#pragma once

#include "blebridge/bridge/BleDevice.h"

// A Bluetooth device whose state is set by the test. Records the requests and packets that it gets.
struct BleDeviceStub : Ble::BleDevice {
    // Reports once right away, so the device is visible and named "Hub" before the first step of a
    // test.
    BleDeviceStub() : BleDevice("hub", nullptr) { Report(); }

    std::vector<std::string> requests;
    struct Packet {
        std::string characteristic;
        Ble::Bytes data;
        int group, id;
    };
    std::vector<Packet> packets;

    void Become(Ble::DeviceConnectionState state) { OnConnectionStateChanged(state); }
    void Become(Ble::DeviceVisibilityState state) {
        seen.DeviceVisibilityState = state;
        Report();
    }
    void Advertise(Ble::Bytes data) {
        // The bytes are kept in a member, so they outlive this call.
        advertised = std::move(data);
        seen.ManufaturerData = advertised;
        Report();
    }
    void Rename(std::string_view name) {
        seen.DeviceName = name;
        Report();
    }
    void Receive(std::string_view service, std::string_view characteristic, Ble::ByteView data) {
        PacketReceived({{ID(), service, characteristic}, data});
    }
    // The rest of the event stays empty, so a listener has only the packet ID to go by.
    void Drop(int packetID) { PacketDropped({{}, packetID}); }

    void Connect(std::optional<Ble::SendStrategy> strategy) override {
        requests.push_back("connect " + std::string(strategy ? ToText(*strategy) : "as usual"));
    }
    void Disconnect() override { requests.push_back("disconnect"); }
    void SetNoAckParameters(int packetCount, int windowLengthMs) override {
        requests.push_back("window " + std::to_string(packetCount) + "/" + std::to_string(windowLengthMs));
    }
    void GetWriteMTUSize(std::string_view, std::string_view) override { requests.push_back("get write size"); }
    void RequestMTUSize(int size) override { requests.push_back("mtu " + std::to_string(size)); }
    void SendPacket(std::string_view, std::string_view characteristic, Ble::ByteView data, int group, Ble::SendFlags,
                    int packetID) override {
        packets.push_back({std::string(characteristic), {data.begin(), data.end()}, group, packetID});
    }
    void SendPacketNotifyOnDataTransmitted(std::string_view, std::string_view characteristic, Ble::ByteView data,
                                           int seqNr, bool) override {
        // There is no group here, so 0 is recorded, and the sequence number takes the place of the
        // packet ID.
        packets.push_back({std::string(characteristic), {data.begin(), data.end()}, 0, seqNr});
    }

private:
    void Report() {
        OnPropertiesChanged(seen);
        FirePendingEvents();
    }

    Ble::Bytes advertised;
    Ble::DeviceStateChangedEventArgs seen{"hub", Ble::DeviceVisibilityState::Visible, "Hub", {}, -50, {}};
};
