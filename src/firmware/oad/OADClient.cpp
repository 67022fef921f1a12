#include "OADClient.h"

#include "devicesdk/device/MainThreadDispatcher.h"
#include "engine/core/Clock.h"
#include "engine/core/EnumText.h"
#include "foundation/logging/Log.h"

namespace Firmware {

using Voxa::ByteReader;
using Voxa::Bytes;
using Voxa::OADClientState;
using namespace Ble::Constants;

static Logger::ILog& log = Logger::LogManager::GetLogger("Firmware.OADClient");

namespace {

constexpr std::uint32_t none = 0xFFFFFFFF;
constexpr std::uint8_t success = 0, blockMismatch = 3, notComplete = 6, invalidFile = 10, complete = 14, cancelled = 17;

// The meanings of the status bytes that the hub sends. The status byte is the index.
constexpr std::string_view statusTexts[]{
    "OAD Succeeded",
    "The downloaded image’s CRC doesn’t match the one expected from the metadata",
    "Flash function failure such as flashOpen/flashRead/flash write/flash erase",
    "The block number of the received packet doesn’t match the one requested, an overflow has occurred.",
    "OAD start command received, while OAD is already is progress",
    "OAD data block received with OAD start process",
    "OAD enable command received without complete OAD image download",
    "Memory allocation fails/ used only for backward compatibility",
    "Image is too big",
    "Stack and flash boundary mismatch, program entry mismatch",
    "Invalid image ID received",
    "BIM/image header/firmware version mismatch",
    "Start OAD process / Image Identify message/image payload authentication/validation fail",
    "Data length extension or OAD control point characteristic not supported",
    "OAD image payload download complete",
    "Internal (target side) error code used to halt the process if a CCCD has not been enabled",
    "OAD Image ID has been tried too many times and has timed out. Device will disconnect.",
    "OAD cancel message was sent from the application."};

std::string StatusText(std::uint8_t status) {
    return status < std::size(statusTexts) ? std::string(statusTexts[status]) : "Unknown status";
}

std::string FailureText(OADClientState state, std::uint8_t status) {
    auto received = "\nReceived status byte: " + std::to_string(status) + "\n" + StatusText(status);
    switch (state) {
    case OADClientState::HeaderFailed:
        return "Peripheral received header but would not accept, try another image and initialize again ... "
               "Peripheral status : " +
               StatusText(status);
    case OADClientState::ImageTransferFailed:
        return "Image transfer failed during programming ...";
    case OADClientState::CompleteFeedbackFailed:
        return "Download to peripheral went OK, but peripheral would not start, please initialize a new OADClient and "
               "run the process again !";
    case OADClientState::DisconnectedDuringDownload:
        return "Peripheral disconnected during download .. Please try and reconnect." + received;
    default:
        return "Image transfer cancelled from application during download .. Start a new transfer whenever." + received;
    }
}

// Returns the local time in the unit of `OADClientProgressValues`: days since 30 December 1899.
double AutomationDate() {
    constexpr double epoch = 25569;
    auto now = Engine::Clock::Current().Local().time_since_epoch();
    return epoch + std::chrono::duration<double, std::ratio<86400>>(now).count();
}

} // namespace

void OADClient::AfterConstruction() {
    subscriptions.push_back(bleDevice->ConnectionStateChanged.Connect(this, [this] { HandleConnection(); }));
    subscriptions.push_back(bleDevice->PacketReceived.Connect(this, [this](auto& args) { HandlePacket(args); }));
}

void OADClient::HandleInterrogationCompleted() {
    if (!image)
        state = OADClientState::Ready;
}

void OADClient::StartOAD(std::shared_ptr<OADImageReader> newImage, ImageDataType newType) {
    log.Info("Starting OAD image transfer with data type ", Engine::ToText(newType));
    if (state != OADClientState::Ready)
        log.Error("Device is not ready OADClientState:", Engine::ToText(state));
    if (!newImage)
        throw std::invalid_argument("ITOADImageReader argument to StartOAD cannot be null");
    ++transfers;
    if (!newImage->HasHeader())
        return Fail(OADClientState::ImageTransferFailed, invalidFile);
    image = std::move(newImage);
    type = newType;
    progress = {.LastBlockSent = none,
                .TotalBytes = static_cast<std::uint32_t>(image->GetRAWData().size()),
                .StartDownloadTime = AutomationDate()};
    state = OADClientState::GetDeviceTypeCommandSent;
    Send(Command::GetDeviceType);
    RequestMTUSizeForTransfer();
}

void OADClient::CancelOAD() {
    Send(Command::Cancel);
    Fail(OADClientState::ImageTransferCancelled, cancelled);
}

void OADClient::Abort() {
    Send(Command::Cancel);
    Fail(OADClientState::ImageTransferFailed, blockMismatch);
}

void OADClient::HandleConnection() {
    if (!image || bleDevice->Connectivity() != Ble::DeviceConnectionState::Disconnected)
        return;
    log.Warn("Connection state is Disconnected, OADClient state is ", Engine::ToText(state));
    // The transfer has failed if the connection is lost before the hub has received the command `EnableImage`. In the
    // frame in which the command is sent, the hub may not have received it yet. In later frames, a lost connection is
    // normal, because the hub restarts with the new image.
    if (state != OADClientState::EnableOADImageCommandSent || enabledInFrame == Engine::Clock::Current().FrameNumber())
        return Fail(OADClientState::DisconnectedDuringDownload, notComplete);
    image.reset();
    Report(OADClientState::OADCompleteIncludingDisconnect);
}

void OADClient::HandlePacket(const Ble::PacketReceivedEventArgs& args) {
    static constexpr auto service = *Ble::Guid::Parse(OAD::SERVICE);
    static constexpr auto control = *Ble::Guid::Parse(OAD::Characteristics::CONTROL),
                          identify = *Ble::Guid::Parse(OAD::Characteristics::IMAGE_NOTIFY);
    if (!image || Ble::Guid::Parse(args.Service) != service)
        return;
    auto characteristic = Ble::Guid::Parse(args.GattCharacteristic);
    if (characteristic != control && characteristic != identify) {
        log.Debug("OADClient: ", args.GattCharacteristic, " RX: ", Voxa::HexDump{args.Data});
        return;
    }
    if (args.Data.empty()) {
        log.Error("Contents of received packet is null/empty!");
        return;
    }
    // Ignores all packets until the hub has answered `GetDeviceType`, the first command of each transfer. Earlier
    // packets belong to a previous transfer that was aborted.
    bool isFirst = characteristic == control && args.Data[0] == static_cast<std::uint8_t>(Command::GetDeviceType);
    if (isFirst != (state == OADClientState::GetDeviceTypeCommandSent))
        return;
    auto self = HoldSelf();
    try {
        if (characteristic == identify)
            HandleIdentify(args.Data[0]);
        else
            HandleControl(ByteReader(args.Data));
    } catch (const Voxa::InvalidMessage&) {
        Abort();
    }
}

void OADClient::HandleControl(ByteReader reply) {
    auto command = reply.Read<Command>();
    switch (command) {
    case Command::GetDeviceType:
        deviceID = 0;
        for (int i = 0; i < 4; ++i)
            deviceID = deviceID << 8 | reply.Read<std::uint8_t>();
        Report(OADClientState::GetDeviceTypeResponseReceived);
        Send(Command::GetBlockSize);
        return Report(OADClientState::BlockSizeRequestSent);
    case Command::GetBlockSize:
        return HandleBlockSize(reply.Read<std::uint16_t>());
    case Command::BlockRequest: {
        auto status = reply.Read<std::uint8_t>();
        return HandleBlockRequest(status, reply.Read<std::uint32_t>());
    }
    case Command::EnableImage:
        return HandleEnabled(reply.Read<std::uint8_t>());
    default:
        log.Debug("OADClient: OAD Control RX: ", static_cast<int>(command));
    }
}

void OADClient::HandleBlockSize(std::uint16_t length) {
    constexpr std::uint16_t numberLength = 4;
    if (length <= numberLength)
        return Abort();
    progress.CurrentBlockSize = length - numberLength;
    progress.TotalBlocks = progress.TotalBytes / progress.CurrentBlockSize;
    log.Debug("OADClient: OAD block size response: ", progress.CurrentBlockSize);
    Report(OADClientState::GotBlockSizeResponse);

    auto& header = image->GetHeader();
    Bytes packet = std::span<const std::uint8_t>(header.OADImageIdentificationValue);
    packet.Append(header.OADImageBIMVersion);
    packet.Append(header.OADImageHeaderVersion);
    packet.Append(std::span<const std::uint8_t>(header.OADImageInformation));
    packet.Append(header.OADImageLength);
    packet.Append(std::span<const std::uint8_t>(header.OADImageSoftwareVersion));
    log.Debug("OADClient: OAD Image Identify TX: ", packet);
    Send(OAD::Characteristics::IMAGE_NOTIFY, packet);
    Report(OADClientState::HeaderSent);
}

void OADClient::HandleIdentify(std::uint8_t status) {
    if (status != success) {
        log.Info("Failed, we have to stop");
        return Fail(OADClientState::HeaderFailed, status);
    }
    if (state != OADClientState::HeaderSent)
        return;
    log.Info("Success, we can start the OAD process !");
    progress.LastBlockSent = none;
    transferStats.StartSession(progress.CurrentBlockSize, progress.TotalBytes, 10, 1000, StatsMode);
    Send(Command::StartProcess);
    Report(OADClientState::OADProcessStartCommandSent);
}

void OADClient::HandleBlockRequest(std::uint8_t status, std::uint32_t block) {
    if (state == OADClientState::EnableOADImageCommandSent)
        return; // the hub already has all blocks
    progress.CurrentBlock = block;
    if (progress.LastBlockSent >= block) {
        transferStats.RepeatRequest(block, progress.CurrentBlockSize);
        log.Debug("Repeat Requested - LastBlockSent(", progress.LastBlockSent, ") >= CurrentBlock(", block, ")");
    }
    progress.LastBlockSent = block;
    log.Debug("OADClient: OAD Image Block write char response: ", block, " last status ", status);
    if (status == complete)
        return FinishImage();
    if (status != success) {
        transferStats.EndSession();
        return Fail(OADClientState::ImageTransferFailed, status);
    }
    if (state != OADClientState::ImageTransfer)
        Report(OADClientState::ImageTransfer);
    SendBlock();
}

void OADClient::SendBlock() {
    std::span<const std::uint8_t> data = image->GetRAWData();
    auto offset = std::uint64_t(progress.CurrentBlock) * progress.CurrentBlockSize;
    if (progress.CurrentBlockSize == 0 || offset >= data.size())
        return Abort();
    progress.CurrentByte = static_cast<std::uint32_t>(offset);
    progress.PercentProgress = static_cast<float>(double(offset) * 100 / double(data.size()));
    auto block = data.subspan(offset, std::min<std::size_t>(progress.CurrentBlockSize, data.size() - offset));
    auto packet = Bytes::Of(progress.CurrentBlock);
    packet.Append(block);
    Send(OAD::Characteristics::IMAGE_BLOCK_REQUEST, packet);
    transferStats.SentBlock(progress.CurrentBlock, progress.CurrentBlockSize);
    log.Debug("OADClient: OAD Block TX: ", progress.CurrentBlock, ", length ", block.size());
    ReportProgress();
}

void OADClient::FinishImage() {
    transferStats.EndSession();
    progress.CurrentBlock = progress.TotalBlocks;
    progress.CurrentByte = progress.TotalBytes;
    ReportProgress();
    Report(OADClientState::ImageTransferOK);
    Send(Command::EnableImage);
    state = OADClientState::EnableOADImageCommandSent;
    enabledInFrame = Engine::Clock::Current().FrameNumber();
    if (type == ImageDataType::Assetpack)
        Send(Command::Cancel); // cancels the restart, which an asset pack does not need
}

void OADClient::HandleEnabled(std::uint8_t status) {
    if (state != OADClientState::EnableOADImageCommandSent)
        return;
    progress.TotalDownloadTime = AutomationDate() - progress.StartDownloadTime;
    if (status != success)
        return Fail(OADClientState::CompleteFeedbackFailed, status);
    image.reset();
    Report(OADClientState::CompleteFeedbackOK);
}

void OADClient::Send(std::string_view characteristic, const Bytes& packet) {
    bleDevice->SendPacket(OAD::SERVICE, characteristic, packet, 0, Ble::SendFlags::None, -1);
}

void OADClient::Send(Command command) {
    auto packet = Bytes::Of(command);
    log.Debug("OADClient: OAD Control TX: ", packet);
    Send(OAD::Characteristics::CONTROL, packet);
}

void OADClient::Report(OADClientState newState) {
    state = newState;
    log.Warn("State changed to: ", Engine::ToText(state), "(", static_cast<int>(state), ")");
    Voxa::MainThreadDispatcher::Enqueue([self = HoldSelf(), this, newState, transfer = transfers] {
        if (transfer == transfers)
            OnProcessStateChanged(*this, newState);
    });
}

void OADClient::ReportProgress() {
    Voxa::MainThreadDispatcher::Enqueue([self = HoldSelf(), this, copy = progress, transfer = transfers] {
        if (transfer == transfers)
            OnProgressUpdated(*this, copy);
    });
}

void OADClient::Fail(OADClientState newState, std::uint8_t status) {
    log.Error(FailureText(newState, status));
    image.reset();
    Report(newState);
}

} // namespace Firmware
