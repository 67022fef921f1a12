#pragma once

#include "MessageCodec.h"

// The messages between the app and a hub's bootloader. Each packet contains one message.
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

// The following messages are sent to the hub.

struct EraseFlashReq {
    VOXA_MESSAGE(EraseFlashReq, BootloaderMessageType::ERASE_FLASH)
};
struct ProgramFlashData {
    // The size of the packet without its type byte. Leave it at 0, because `Unparse` calculates it.
    std::uint8_t length = 0;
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

// The following messages are sent by the hub. An error code of 0 means success.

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
    std::uint32_t flashStartAddress = 0, flashEndAddress = 0; // the end address is inclusive
    std::uint8_t systemTypeID = 0;                            // the byte with which the hub also advertises its type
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

// `ParseDownstream` reads packets that are sent to the hub, `ParseUpstream` reads packets that the hub sends. Both
// functions throw `std::invalid_argument` if the packet is invalid.
DownstreamMessage ParseDownstream(std::span<const std::uint8_t> packet);
UpstreamMessage ParseUpstream(std::span<const std::uint8_t> packet);
Bytes Unparse(const DownstreamMessage& message);
Bytes Unparse(const UpstreamMessage& message);

// `PadImage` makes the number of bytes even, as the flash memory requires. `ChecksumOf` calculates the checksum that
// the app and the bootloader compare.
void PadImage(std::vector<std::uint8_t>& image);
std::uint8_t ChecksumOf(std::span<const std::uint8_t> image, std::uint8_t before = 0xFF);

} // namespace Voxa::Bootloader
