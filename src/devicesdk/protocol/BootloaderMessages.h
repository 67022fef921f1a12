#pragma once

#include "MessageCodec.h"

// What a hub's bootloader and this side say to each other. One message fills one packet.
namespace Voxa::Bootloader {

enum class BootloaderMessageType : std::uint8_t {
    ERASE_FLASH = 0x11,
    PROGRAM_FLASH = 0x22,
    START_APP = 0x33,
    INITIATE_LOADER = 0x44,
    GET_INFO = 0x55,
    GET_CHECKSUM = 0x66,
    GET_FLASH_STATE = 0x77,
    DISCONNECT = 0x88,
};

// To the hub.

struct EraseFlashReq {
    VOXA_MESSAGE(EraseFlashReq, BootloaderMessageType::ERASE_FLASH)
};
struct ProgramFlashData {
    std::uint8_t length = 0; // of what follows the type; set when it is written, and not needed to read it
    std::uint32_t address = 0;
    Bytes payload{};
    VOXA_MESSAGE(ProgramFlashData, BootloaderMessageType::PROGRAM_FLASH, length, address, payload)
};
struct StartAppReq {
    VOXA_MESSAGE(StartAppReq, BootloaderMessageType::START_APP)
};
struct InitiateLoaderReq {
    std::uint32_t byteCount = 0;
    VOXA_MESSAGE(InitiateLoaderReq, BootloaderMessageType::INITIATE_LOADER, byteCount)
};
struct GetInfoReq {
    VOXA_MESSAGE(GetInfoReq, BootloaderMessageType::GET_INFO)
};
struct GetChecksumReq {
    VOXA_MESSAGE(GetChecksumReq, BootloaderMessageType::GET_CHECKSUM)
};
struct GetFlashStateReq {
    VOXA_MESSAGE(GetFlashStateReq, BootloaderMessageType::GET_FLASH_STATE)
};
struct Disconnect {
    VOXA_MESSAGE(Disconnect, BootloaderMessageType::DISCONNECT)
};

// From the hub. An error code of 0 is a success.

struct EraseFlashResp {
    std::uint8_t errorCode = 0;
    VOXA_MESSAGE(EraseFlashResp, BootloaderMessageType::ERASE_FLASH, errorCode)
};
struct ProgramFlashDone {
    std::uint8_t checkSum = 0;
    std::uint32_t byteCount = 0;
    VOXA_MESSAGE(ProgramFlashDone, BootloaderMessageType::PROGRAM_FLASH, checkSum, byteCount)
};
struct InitiateLoaderResp {
    std::uint8_t errorCode = 0;
    VOXA_MESSAGE(InitiateLoaderResp, BootloaderMessageType::INITIATE_LOADER, errorCode)
};
struct GetInfoResp {
    VoxaRevision flashLoaderVersion;
    std::uint32_t flashStartAddress = 0, flashEndAddress = 0; // the last one belongs to it
    std::uint8_t systemTypeID = 0;                            // as hubs advertise it
    VOXA_MESSAGE(GetInfoResp, BootloaderMessageType::GET_INFO, flashLoaderVersion, flashStartAddress, flashEndAddress,
                 systemTypeID)
};
struct GetChecksumResp {
    std::uint8_t checksum = 0;
    VOXA_MESSAGE(GetChecksumResp, BootloaderMessageType::GET_CHECKSUM, checksum)
};
struct GetFlashStateResp {
    std::uint8_t flashProtectionLevel = 0;
    VOXA_MESSAGE(GetFlashStateResp, BootloaderMessageType::GET_FLASH_STATE, flashProtectionLevel)
};

using DownstreamMessage = std::variant<EraseFlashReq, ProgramFlashData, StartAppReq, InitiateLoaderReq, GetInfoReq,
                                       GetChecksumReq, GetFlashStateReq, Disconnect>;
using UpstreamMessage =
    std::variant<EraseFlashResp, ProgramFlashDone, InitiateLoaderResp, GetInfoResp, GetChecksumResp, GetFlashStateResp>;

// Each fails with `InvalidMessage` for a packet that is none of them.
DownstreamMessage ParseDownstream(std::span<const std::uint8_t> packet);
UpstreamMessage ParseUpstream(std::span<const std::uint8_t> packet);
Bytes Unparse(const DownstreamMessage& message);
Bytes Unparse(const UpstreamMessage& message);

// An image as the flash takes it, an even number of bytes, and the sum that both sides make of it.
void PadImage(std::vector<std::uint8_t>& image);
std::uint8_t ChecksumOf(std::span<const std::uint8_t> image, std::uint8_t before = 0xFF);

} // namespace Voxa::Bootloader
