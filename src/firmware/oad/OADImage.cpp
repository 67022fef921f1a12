#include "OADImage.h"

#include "devicesdk/protocol/Bytes.h"
#include "foundation/logging/Log.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

namespace Firmware {

using Voxa::ByteReader;

static Logger::ILog& log = Logger::LogManager::GetLogger("Firmware.OADImageReader");

namespace {

template <std::size_t Count>
std::array<std::uint8_t, Count> ReadArray(ByteReader& reader) {
    std::array<std::uint8_t, Count> values{};
    std::ranges::copy(reader.TakeUpTo(Count), values.begin());
    return values;
}

OADImageHeader ReadHeader(ByteReader reader) {
    OADImageHeader header;
    header.OADImageIdentificationValue = ReadArray<8>(reader);
    header.OADImageCRC32 = reader.Read<std::uint32_t>();
    header.OADImageBIMVersion = reader.Read<std::uint8_t>();
    header.OADImageHeaderVersion = reader.Read<std::uint8_t>();
    header.OADImageWirelessTechnology = reader.Read<std::uint16_t>();
    header.OADImageInformation = ReadArray<4>(reader);
    header.OADImageValidation = reader.Read<std::uint32_t>();
    header.OADImageLength = reader.Read<std::uint32_t>();
    header.OADImageProgramEntryAddress = reader.Read<std::uint32_t>();
    header.OADImageSoftwareVersion = ReadArray<4>(reader);
    header.OADImageEndAddress = reader.Read<std::uint32_t>();
    header.OADImageHeaderLength = reader.Read<std::uint16_t>();
    header.OADImageReservedLongField = reader.Read<std::uint16_t>();
    return header;
}

std::string Hex(std::uint32_t number, int digits) {
    char text[9];
    std::snprintf(text, sizeof text, "%0*X", digits, number);
    return text;
}

struct Named {
    int value;
    std::string_view text;
};

std::string TextOf(std::span<const Named> names, std::uint8_t value) {
    auto found = std::ranges::find(names, int(value), &Named::value);
    return found == names.end() ? "Unknown, byte value: " + std::to_string(value) : std::string(found->text);
}

constexpr Named wirelessTechnologies[]{{1, " [Bluetooth Low Energy]"},
                                       {2, " [802.15.4 Sub-One]"},
                                       {4, " [802.15.4 2.4GHz]"},
                                       {8, " [ZigBee]"},
                                       {16, " [RF4CE]"},
                                       {32, " [Thread]"},
                                       {64, " [Easy Link]"}};
constexpr Named copyStatus[]{{252, "Image copied"},
                             {254, "Image to be copied to on-chip flash at location indicated in the image header"},
                             {255, "Default status, no action needed"}};
constexpr Named crcStatus[]{{3, "CRC Not Calculated Yet (0x03)"}, {2, "CRC Valid (0x01)"}, {0, "CRC Invalid (0x00)"}};
constexpr Named imageTypes[]{{0, "Persistent Application (0x00)"},
                             {1, "Application (0x01)"},
                             {2, "Stack (0x02)"},
                             {3, "App + Stack Merged (0x03)"},
                             {4, "Network Processor (0x04)"},
                             {5, "Bluetooth Low Energy Factory Image (0x05)"},
                             {6, "Boot Loader Image (0x06)"}};

std::string TechnologyText(std::uint16_t technology) {
    for (auto& [bit, text] : wirelessTechnologies)
        if (!(technology & bit))
            return std::string(text);
    return {};
}

std::string VersionByte(std::uint8_t byte) {
    return std::to_string(byte & 0xF) + std::to_string(byte >> 4);
}

// Returns what is wrong with a segment, or an empty text if it can be read. `room` is the number of bytes left in the
// image.
std::string_view FaultOf(const OADSection& section, std::size_t room) {
    bool fits = section.PayloadLength >= OADSection::HeaderSize && section.PayloadLength <= room;
    switch (section.Type) {
    case OADSegmentType::Boundary:
        if (section.PayloadLength != 24)
            log.Warn("Boundary info segment not of right size");
        return fits ? "" : "The segment length field was longer than the actual data !";
    case OADSegmentType::Contiguous:
        if (section.PayloadLength != 12)
            log.Warn("Contiguous info segment not of right size. Payload length: ", section.PayloadLength,
                     " sizeOf OADContiguousImageInformation: 12");
        return fits ? "" : "Not contiguous image info, length too long !";
    default:
        return fits ? "" : "Security info out of bounds, length too long !";
    }
}

} // namespace

ImageDataType ImageDataTypeCheck(std::span<const std::uint8_t> image) {
    constexpr std::size_t place = 156, entries = 13;
    constexpr std::uint8_t last[]{0x11, 0xFB, 0x02, 0x10, 0xFF, 0xFF, 0xFF, 0xFF}, entry[]{0x39, 0xFB, 0x02, 0x10};
    if (image.size() < place + 4 * entries)
        return ImageDataType::Assetpack;
    auto table = image.subspan(place, 4 * entries);
    for (; table.size() > std::size(last); table = table.subspan(std::size(entry)))
        if (!std::ranges::equal(table.first(std::size(entry)), entry))
            return ImageDataType::Assetpack;
    return std::ranges::equal(table, last) ? ImageDataType::Firmware : ImageDataType::Assetpack;
}

OADImageReader::OADImageReader(std::vector<std::uint8_t> newImage) : image(std::move(newImage)) {
    if (HasHeader())
        header = ReadHeader(ByteReader(image));
    isValid = ValidateImage();
    if (!isValid)
        log.Error("Invalid image");
    if (!log.IsEnabled(Logger::LogLevel::DEBUG))
        return;
    log.Debug(header);
    log.Debug("Total Sections in file : ", sections.size());
    for (std::size_t i = 0; i < sections.size(); ++i)
        log.Debug("Section ", i, "\n", sections[i]);
}

bool OADImageReader::ValidateImage() {
    if (image.size() < OADImageHeader::Size + OADSection::HeaderSize)
        return false;
    bool lastWasKnown = true;
    for (std::size_t start = OADImageHeader::Size; start < image.size();) {
        auto rest = std::span(image).subspan(start);
        if (rest.size() < OADSection::HeaderSize)
            return false;
        ByteReader reader(rest);
        OADSection section{.Type = reader.Read<OADSegmentType>(), .WirelessTechnology = reader.Read<std::uint16_t>()};
        reader.Read<std::uint8_t>(); // reserved
        section.PayloadLength = reader.Read<std::uint32_t>();
        bool isKnown = section.Type == OADSegmentType::Boundary || section.Type == OADSegmentType::Contiguous ||
                       section.Type == OADSegmentType::Security;
        if (!isKnown) {
            // Only the first of several unknown segments in a row is logged. The data after the segments, such as a
            // megabyte of sounds, also looks like unknown segments and would fill the log.
            if (lastWasKnown)
                log.Warn("Unknown OAD segment type ! Got ", int(section.Type), " but expected value in range 0-2");
            lastWasKnown = false;
            start += OADSection::HeaderSize;
            continue;
        }
        lastWasKnown = true;
        if (auto fault = FaultOf(section, rest.size()); !fault.empty()) {
            log.Warn(fault);
            return false;
        }
        section.ImgData = rest.subspan(OADSection::HeaderSize, section.PayloadLength - OADSection::HeaderSize);
        sections.push_back(section);
        start += section.PayloadLength;
    }
    return true;
}

std::string ToText(const OADImageHeader& header) {
    auto& information = header.OADImageInformation;
    auto& version = header.OADImageSoftwareVersion;
    std::string text = "Image info:\nImage identification: ";
    text.append(header.OADImageIdentificationValue.begin(), header.OADImageIdentificationValue.end());
    text += "\nImage CRC32: 0x" + Hex(header.OADImageCRC32, 8);
    text += "\nImage BIM Version: " + std::to_string(header.OADImageBIMVersion);
    text += "\nImage Header Version: " + std::to_string(header.OADImageHeaderVersion);
    text += "\nImage Wireless Standard: " + TechnologyText(header.OADImageWirelessTechnology);
    text += "\nImage Information:\n  - Image Copy Status: " + TextOf(copyStatus, information[0]);
    text += "\n  - Image CRC Status: " + TextOf(crcStatus, information[1]);
    text += "\n  - Image Type: " + TextOf(imageTypes, information[2]);
    text += "\n  - Image Number: " + Hex(information[3], 2);
    text += "\n\nImage Validation: 0x" + Hex(header.OADImageValidation, 8);
    text +=
        "\nImage Length: " + std::to_string(header.OADImageLength) + "(0x" + Hex(header.OADImageLength, 8) + ") Bytes";
    text += "\nImage Program Entry Address: 0x" + Hex(header.OADImageProgramEntryAddress, 8);
    text += "\nImage Software Version: App:" + VersionByte(version[3]) + "." + VersionByte(version[2]) +
            " Stack: " + VersionByte(version[1]) + "." + VersionByte(version[0]);
    text += "\nImage End Address: 0x" + Hex(header.OADImageEndAddress, 8);
    text += "\nImage Header Length: " + std::to_string(header.OADImageHeaderLength) + "(0x" +
            Hex(header.OADImageHeaderLength, 8) + ")\n";
    return text;
}

std::string ToText(const OADSection& section) {
    ByteReader reader(section.ImgData);
    auto address = [&](std::string_view name) {
        bool isThere = reader.Remaining() >= 4;
        return std::string(name) + ": 0x" + (isThere ? Hex(reader.Read<std::uint32_t>(), 8) : "") + "\n";
    };
    std::string kind = section.Type == OADSegmentType::Boundary     ? "Boundary information"
                       : section.Type == OADSegmentType::Contiguous ? "Contiguous information"
                                                                    : "Unknown";
    std::string text = "Segment type: " + kind + " (0x" + Hex(static_cast<std::uint8_t>(section.Type), 2) + ")\n";
    text += "Wireless Standard:" + TechnologyText(section.WirelessTechnology) + " 0x" +
            Hex(section.WirelessTechnology, 4) + "\n";
    text += "Payload Length: " + std::to_string(section.PayloadLength) + " (0x" + Hex(section.PayloadLength, 8) + ")\n";
    switch (section.Type) {
    case OADSegmentType::Boundary:
        for (auto name : {"Stack Entry Address", "ICALL_STACK0_ADDR", "RAM_START_ADDR", "RAM_END_ADDR"})
            text += address(name);
        return text;
    case OADSegmentType::Contiguous:
        return text + address("Entry Address");
    case OADSegmentType::Security:
        break;
    }
    constexpr std::size_t signedSize = 5 + 8 + 64;
    if (reader.Remaining() < signedSize)
        return text;
    auto version = reader.Read<std::uint8_t>();
    auto time = reader.Read<std::uint32_t>();
    std::string_view method = version == 1   ? "ECDSA P-256 Signature"
                              : version == 2 ? "AES 128-CBC Signature"
                                             : "Reserved";
    text += "Security Version: " + std::to_string(version) + " (" + std::string(method) + ")\n";
    text += "Time-stamp: " + std::to_string(time) + " (0x" + Hex(time, 8) + ")\nSign Payload: \nSigner Information : ";
    for (std::size_t i = 0; i < 8; ++i)
        text += i ? "," + Hex(reader.Read<std::uint8_t>(), 2) : std::to_string(reader.Read<std::uint8_t>());
    text += "\nSignature : ";
    for (std::size_t i = 0; i < 64; ++i) {
        text += "0x" + Hex(reader.Read<std::uint8_t>(), 2);
        if (i == 16 || i == 32 || i == 48)
            text += "\n";
    }
    return text + "\n";
}

} // namespace Firmware
