#pragma once

#include "engine/core/Event.h"

#include <cstdint>
#include <memory>

namespace Firmware {
class OADImageReader;
class OADTransferStats;
enum class ImageDataType : int;
// How much is recorded about a transfer. `FullCapture` keeps the time of every block, and writes tables of the repeated
// blocks and of the transfer rates to the log.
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
    // Both in days. `StartDownloadTime` counts from 30 December 1899.
    double StartDownloadTime = 0, TotalDownloadTime = 0;
};

// Sends an image to a hub by over-the-air download (OAD), the protocol of the hub's chip vendor.
class IOADClient : public Engine::SelfHolding {
public:
    virtual std::uint32_t OADDeviceID() const = 0;
    virtual bool IsBootLoader() const = 0;
    virtual void SetIsBootLoader(bool isBootLoader) = 0;
    virtual Firmware::OADTransferStats& TransferStats() = 0;
    Firmware::StatsMode StatsMode = Firmware::StatsMode::WindowCaptureOnly; // used from the next transfer on

    virtual void HandleInterrogationCompleted() = 0;
    virtual void StartOAD(std::shared_ptr<Firmware::OADImageReader> image, Firmware::ImageDataType type) = 0;
    virtual void CancelOAD() = 0;

    // These two events are raised later on the main thread, not during the call that causes them.
    Engine::Event<IOADClient&, const OADClientProgressValues&> OnProgressUpdated;
    Engine::Event<IOADClient&, OADClientState> OnProcessStateChanged;
    // Raised when a transfer begins, so that the listener can request larger packets (a larger MTU).
    Engine::Event<> RequestMTUSizeForTransfer;
};

} // namespace Voxa
