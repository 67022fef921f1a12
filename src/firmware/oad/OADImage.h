#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace Firmware {

enum class ImageDataType : int { Firmware, Assetpack };

// Recognises firmware by its table of addresses, which is always in the same place. Other images are asset packs.
ImageDataType ImageDataTypeCheck(std::span<const std::uint8_t> image);

struct OADImageHeader {
    static constexpr std::size_t Size = 44;

    std::array<std::uint8_t, 8> OADImageIdentificationValue{};
    std::uint32_t OADImageCRC32 = 0;
    std::uint8_t OADImageBIMVersion = 0, OADImageHeaderVersion = 0;
    std::uint16_t OADImageWirelessTechnology = 0; // each bit stands for a technology; the bits of supported ones are 0
    std::array<std::uint8_t, 4> OADImageInformation{}; // copy status, CRC status, image type, image number
    std::uint32_t OADImageValidation = 0, OADImageLength = 0, OADImageProgramEntryAddress = 0;
    std::array<std::uint8_t, 4> OADImageSoftwareVersion{};
    std::uint32_t OADImageEndAddress = 0;
    std::uint16_t OADImageHeaderLength = 0, OADImageReservedLongField = 0;
};

enum class OADSegmentType : std::uint8_t { Boundary = 0, Contiguous = 1, Security = 3 };

struct OADSection {
    static constexpr std::size_t HeaderSize = 8;

    OADSegmentType Type{};
    std::uint16_t WirelessTechnology = 0;
    std::uint32_t PayloadLength = 0;         // including the segment's header
    std::span<const std::uint8_t> ImgData{}; // without the header
};

// Reads the header and the segments of an image for the over-the-air download.
class OADImageReader {
public:
    explicit OADImageReader(std::vector<std::uint8_t> newImage);
    OADImageReader(const OADImageReader&) = delete;
    OADImageReader& operator=(const OADImageReader&) = delete;

    // Whether all segments of the image could be read. `OADClient` only requires a header, so it also sends images for
    // which this is false.
    bool IsValid() const { return isValid; }
    bool HasHeader() const { return image.size() >= OADImageHeader::Size; }
    const OADImageHeader& GetHeader() const { return header; }
    const std::vector<OADSection>& GetSections() const { return sections; }
    const std::vector<std::uint8_t>& GetRAWData() const { return image; }

private:
    bool ValidateImage();

    const std::vector<std::uint8_t> image;
    OADImageHeader header;
    std::vector<OADSection> sections;
    bool isValid;
};

std::string ToText(const OADImageHeader& header);
std::string ToText(const OADSection& section);

} // namespace Firmware
