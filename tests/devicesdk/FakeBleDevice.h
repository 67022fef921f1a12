/*
 * Implements Ble::IBleDevice from plain fields: the getters return what the test stored, and
 * requests and packets are recorded in call order. The helpers change a field first and raise the
 * matching event after it, so a listener that reads the device back sees the new value. A field
 * that is set directly changes without an event. Connect and Disconnect leave the state alone, so
 * the test must follow them with Become.
 */
#pragma once

#include "blebridge/IBleDevice.h"

// A Bluetooth device that a test moves by hand, and what was asked of it.
struct FakeBleDevice : Ble::IBleDevice {
    std::string id = "hub";
    Ble::DeviceVisibilityState visibility = Ble::DeviceVisibilityState::Visible;
    Ble::DeviceConnectionState connectivity = Ble::DeviceConnectionState::Disconnected;
    std::optional<std::string> name = "Hub";
    std::optional<Ble::Guid> serviceGuid;
    std::optional<Ble::Bytes> manufacturerData;
    int rssi = -50, mtuSize = 0;

    std::vector<std::string> requests;
    struct Packet {
        std::string characteristic;
        Ble::Bytes data;
        int group, id;
    };
    std::vector<Packet> packets;

    void Become(Ble::DeviceConnectionState state) {
        connectivity = state;
        ConnectionStateChanged();
    }
    void Become(Ble::DeviceVisibilityState state) {
        visibility = state;
        VisibilityStateChanged();
    }
    void Advertise(Ble::Bytes data) {
        manufacturerData = std::move(data);
        ManufacturerDataChanged();
    }
    void Receive(std::string_view service, std::string_view characteristic, Ble::ByteView data) {
        // The event carries the current `id`, so a test that changes `id` also changes the sender
        // that listeners see.
        Ble::PacketReceivedEventArgs args;
        args.DeviceID = id;
        args.Service = service;
        args.GattCharacteristic = characteristic;
        args.Data = data;
        PacketReceived(args);
    }
    void Drop(int packetID) {
        Ble::PacketDroppedEventArgs args;
        // The other fields of the event keep their defaults, so only the ID tells which packet was
        // lost.
        args.PacketID = packetID;
        PacketDropped(args);
    }

    const std::string& ID() const override { return id; }
    Ble::DeviceVisibilityState Visibility() const override { return visibility; }
    Ble::DeviceConnectionState Connectivity() const override { return connectivity; }
    const std::optional<std::string>& Name() const override { return name; }
    const std::optional<Ble::Guid>& ServiceGuid() const override { return serviceGuid; }
    const std::optional<Ble::Bytes>& ManufacturerData() const override { return manufacturerData; }
    int RSSI() const override { return rssi; }
    int MtuSize() const override { return mtuSize; }
    void Connect(std::optional<Ble::SendStrategy> strategy) override {
        // Without a strategy the text is "connect as usual", otherwise it names the strategy, as
        // in "connect HardAck".
        requests.push_back("connect " + std::string(strategy ? ToText(*strategy) : "as usual"));
    }
    void Disconnect() override { requests.push_back("disconnect"); }
    // Ends the connection at once and raises the event, but records no request, unlike Disconnect.
    void WillShutDown() override { Become(Ble::DeviceConnectionState::Disconnected); }
    void SetNoAckParameters(int packetCount, int windowLengthMs) override {
        requests.push_back("window " + std::to_string(packetCount) + "/" + std::to_string(windowLengthMs));
    }
    void GetWriteMTUSize(std::string_view, std::string_view) override { requests.push_back("get write size"); }
    // MtuSize() does not follow this request; it changes when the test sets `mtuSize`.
    void RequestMTUSize(int size) override { requests.push_back("mtu " + std::to_string(size)); }
    void SendPacket(std::string_view, std::string_view characteristic, Ble::ByteView data, int group, Ble::SendFlags,
                    int packetID) override {
        // The bytes are copied, so the record stays valid after the caller's buffer is gone.
        // Service and flags are not kept.
        packets.push_back({std::string(characteristic), {data.begin(), data.end()}, group, packetID});
    }
    void SendPacketNotifyOnDataTransmitted(std::string_view, std::string_view characteristic, Ble::ByteView data,
                                           int seqNr, bool) override {
        // Group 0 stands in for the missing group, and the sequence number is stored as the ID.
        packets.push_back({std::string(characteristic), {data.begin(), data.end()}, 0, seqNr});
    }
};
