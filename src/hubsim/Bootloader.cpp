#include "Bootloader.h"

namespace HubSim {

using Voxa::Bytes;

namespace {

enum MessageType : std::uint8_t {
    EraseFlash = 0x11,
    ProgramFlash = 0x22,
    StartApp = 0x33,
    InitiateLoader = 0x44,
    GetInfo = 0x55,
    GetChecksum = 0x66,
    GetFlashState = 0x77,
    Disconnect = 0x88,
};

constexpr std::uint32_t version = 0x10000000; // 1.0.00.0000
constexpr std::uint32_t firstAddress = 0x08005000, lastAddress = 0x0801FFFF;
constexpr std::uint8_t success = 0;

} // namespace

Bytes Bootloader::ManufacturerData() const {
    return Bytes::Of(version, hubType, std::uint8_t(0));
}

Bootloader::Next Bootloader::Receive(std::span<const std::uint8_t> packet, const std::function<void(Bytes)>& answer) {
    Voxa::ByteReader reader(packet);
    auto type = reader.Read<MessageType>();
    switch (type) {
    case GetInfo:
        answer(Bytes::Of(type, version, firstAddress, lastAddress, hubType));
        return Next::Stay;
    case EraseFlash:
        answer(Bytes::Of(type, success));
        return Next::Stay;
    case InitiateLoader:
        expected = reader.Read<std::uint32_t>();
        received = 0;
        checksum = 0xFF;
        answer(Bytes::Of(type, success));
        return Next::Stay;
    case ProgramFlash:
        reader.Read<std::uint8_t>();  // its length
        reader.Read<std::uint32_t>(); // where it goes
        for (auto byte : reader.TakeRest()) {
            checksum ^= byte;
            ++received;
        }
        if (received >= expected)
            answer(Bytes::Of(type, checksum, received));
        return Next::Stay;
    case GetChecksum:
        answer(Bytes::Of(type, checksum));
        return Next::Stay;
    case GetFlashState:
        answer(Bytes::Of(type, success));
        return Next::Stay;
    case StartApp:
        return Next::StartApp;
    case Disconnect:
        return Next::SwitchOff;
    }
    throw Voxa::InvalidMessage("Invalid value of msgType: " + std::to_string(type));
}

} // namespace HubSim
