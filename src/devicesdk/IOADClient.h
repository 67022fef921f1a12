#pragma once

#include "engine/core/Event.h"

#include <cstdint>
#include <memory>

namespace Firmware {
class OADImageReader;
class OADTransferStats;
enum class ImageDataType : int;
// A full capture keeps every sample and writes tables of them into the log.
enum class StatsMode { FullCapture, WindowCaptureOnly };
} // namespace Firmware

namespace Voxa {

enum class OADClientState {
    Initializing,
    PeripheralNotConnected,
    OADServiceMissingOnPeripheral,
    Ready,
    GetDeviceTypeCommandSent,
    GetDeviceTypeResponseReceived,
    BlockSizeRequestSent,
    GotBlockSizeResponse,
    HeaderSent,
    HeaderOK,
    HeaderFailed,
    OADProcessStartCommandSent,
    ImageTransfer,
    ImageTransferFailed,
    ImageTransferOK,
    EnableOADImageCommandSent,
    CompleteFeedbackOK,
    CompleteFeedbackFailed,
    DisconnectedDuringDownload,
    OADCompleteIncludingDisconnect,
    RSSIGettingLow,
    ImageTransferCancelled
};

struct OADClientProgressValues {
    std::uint32_t CurrentBlockSize = 0, CurrentBlock = 0, LastBlockSent = 0, CurrentByte = 0, TotalBlocks = 0,
                  TotalBytes = 0;
    float PercentProgress = 0;
    double StartDownloadTime = 0, TotalDownloadTime = 0; // in days, the start since 30 December 1899
};

// Sends an image to a hub through its chip vendor's over-the-air download.
class IOADClient : public Engine::SelfHolding {
public:
    virtual std::uint32_t OADDeviceID() const = 0;
    virtual bool IsBootLoader() const = 0;
    virtual void SetIsBootLoader(bool isBootLoader) = 0;
    virtual Firmware::OADTransferStats& TransferStats() = 0;
    Firmware::StatsMode StatsMode = Firmware::StatsMode::WindowCaptureOnly; // of the next transfer

    virtual void HandleInterrogationCompleted() = 0;
    virtual void StartOAD(std::shared_ptr<Firmware::OADImageReader> image, Firmware::ImageDataType type) = 0;
    virtual void CancelOAD() = 0;

    // Both are raised a frame or more after their cause.
    Engine::Event<IOADClient&, const OADClientProgressValues&> OnProgressUpdated;
    Engine::Event<IOADClient&, OADClientState> OnProcessStateChanged;
    // A transfer begins: the time to ask for larger packets.
    Engine::Event<> RequestMTUSizeForTransfer;
};

} // namespace Voxa
