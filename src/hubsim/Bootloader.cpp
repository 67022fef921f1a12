#include "Bootloader.h"

namespace HubSim {

using namespace Voxa::Bootloader;
using Voxa::Bytes;
using Voxa::VoxaRevision;

namespace {

const VoxaRevision version{1, 0, 0, 0};
constexpr std::uint32_t firstAddress = 0x08005000, lastAddress = 0x0805FFFF;

} // namespace

Bytes Bootloader::ManufacturerData() const {
    Bytes data = std::span<const std::uint8_t>(version.Unparse());
    data.Append(hubType);
    data.Append(std::uint8_t(0));
    return data;
}

Bootloader::Next Bootloader::Receive(std::span<const std::uint8_t> packet, const std::function<void(Bytes)>& answer) {
    auto next = Next::Stay;
    auto tell = [&](const UpstreamMessage& message) { answer(Unparse(message)); };
    Voxa::Visit(
        ParseDownstream(packet),
        [&](const GetInfoReq&) {
            tell(GetInfoResp{version, firstAddress, lastAddress, hubType});
        },
        [&](const EraseFlashReq&) {
            isWhole = false;
            image.clear();
            tell(EraseFlashResp{});
        },
        [&](const InitiateLoaderReq& request) {
            expected = request.byteCount;
            image.clear();
            tell(InitiateLoaderResp{});
        },
        [&](const ProgramFlashData& data) {
            Program(data.payload);
            if (image.size() >= expected)
                tell(ProgramFlashDone{ChecksumOf(image), static_cast<std::uint32_t>(image.size())});
        },
        [&](const GetChecksumReq&) { tell(GetChecksumResp{ChecksumOf(image)}); },
        [&](const GetFlashStateReq&) { tell(GetFlashStateResp{}); }, [&](const StartAppReq&) { next = Next::StartApp; },
        [&](const Disconnect&) { next = Next::SwitchOff; });
    return next;
}

void Bootloader::Program(const Bytes& payload) {
    image.insert(image.end(), payload.begin(), payload.end());
    isWhole = false;
    if (expected > 0 && image.size() == expected)
        Install(image, Bytes(std::span(image).first(std::min<std::size_t>(image.size(), 4))));
}

void Bootloader::Install(std::vector<std::uint8_t> newImage, std::span<const std::uint8_t> newRevision) {
    image = std::move(newImage);
    isWhole = true;
    try {
        revision = VoxaRevision::Parse(newRevision);
    } catch (const std::invalid_argument&) {
    }
}

std::vector<std::uint8_t> MakeTestImage(const VoxaRevision& revision, std::size_t size) {
    std::vector<std::uint8_t> image(size);
    for (std::size_t i = 0; i < size; ++i)
        image[i] = static_cast<std::uint8_t>(i * 31 + i / 251);
    std::ranges::copy(revision.Unparse(), image.begin());
    return image;
}

} // namespace HubSim
