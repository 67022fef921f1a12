#pragma once

#include "CombinedModeBuilder.h"
#include "ServiceCommandTracker.h"
#include "ServiceKinds.h"
#include "devicesdk/IVoxaService.h"

#include <map>
#include <optional>

namespace Voxa {

class VoxaDevice;

// The service for anything that is attached to a port. ServiceKinds.cpp defines how the types of services differ.
class VoxaService final : public IVoxaService {
public:
    VoxaService(VoxaDevice& newDevice, VoxaConnectInfo newConnectInfo,
                VoxaAttachedIOModeInformation newModeInformation);

    const std::string& ServiceName() const override { return serviceName; }
    ServiceState State() const override { return state; }
    const VoxaConnectInfo& ConnectInfo() const override { return connectInfo; }
    IVoxaDevice& Device() const override;

    const VoxaAttachedIOModeInformation& ModeInformation() const override { return modeInformation; }
    const VoxaModeInformation* ModeInformationForModeNo(int mode) const override {
        return modeInformation.ModeInformationForModeNumber(mode);
    }
    const VoxaModeInformation* ModeInformationForModeName(std::string_view modeName) const override {
        return modeInformation.ModeInformationForName(modeName);
    }
    const VoxaInputFormat* InputFormat() const override { return inputFormat ? &*inputFormat : nullptr; }
    const VoxaInputFormatCombined* InputFormatCombined() const override {
        return inputFormatCombined ? &*inputFormatCombined : nullptr;
    }
    const VoxaValue* ValueForMode(int mode) const override;

    VoxaInputFormat DefaultInputFormat() const override;
    void UpdateInputFormat(const VoxaInputFormat& format) override;
    void UpdateCurrentInputFormatWithNewMode(int mode) override;
    void UpdateCurrentInputFormatWithNewDeltaInterval(int deltaInterval);
    void AddCombinedMode(int modeNumber, int deltaInterval) override;
    void ActivateCombinedModes() override;
    void ResetCombinedModesConfiguration() override;
    void SendReadValueRequest() override;
    void SendResetStateRequest() override;
    void SendCommand(const VoxaServiceCommand& command, Completion completionAction = {}) override;

    // Raised when a command has ended and there is room for the next one.
    Engine::Event<> OnReadyForNextCommand;
    // Raised when a command is refused because the port's queue is full.
    Engine::Event<> OnSendBufferFull;

    // `VoxaDevice` calls the following functions.

    void DidChangeState(ServiceState newState);
    // Called when the connection has ended. Reports all pending commands as not completed, because the hub cannot
    // respond.
    void ResetQuaDisconnect();
    void HandleMessage(const MessagePortInputFormatSingle& message);
    void HandleMessage(const MessagePortInputFormatCombined& message);
    void HandleMessage(const MessagePortValueCombined& message);
    // Reads this port's value from a message that may contain values of further ports. Returns false if the value
    // cannot be read. The rest of the message is then unreadable, too.
    bool DidUpdateValueData(ByteReader& reader);
    void DidReceiveFeedback(std::uint8_t feedback);

private:
    void Send(const VoxaMessage& message);
    void SendInputFormat(const VoxaInputFormat& format);
    void SendCombinedReset();
    void Store(const VoxaModeInformation& mode, std::vector<float> rawValues, std::span<const std::uint8_t> rawData);

    const Engine::Ref<VoxaDevice> device;
    const VoxaConnectInfo connectInfo;
    const VoxaAttachedIOModeInformation modeInformation;
    const ServiceKind& kind;
    const std::string serviceName;

    ServiceState state = ServiceState::Disconnected;
    std::optional<VoxaInputFormat> inputFormat;
    std::optional<VoxaInputFormatCombined> inputFormatCombined;
    std::optional<CombinedModeBuilder> combinedModeBuilder;
    std::vector<ModeDataSet> pendingModeDataSets; // the data sets that the port was last asked to report together
    bool isCombining = false; // true from such a request until the next reset, even if the hub has not answered yet
    std::map<int, std::shared_ptr<const VoxaValue>> valueByMode;
    ServiceCommandTracker commandTracker{[this] { OnReadyForNextCommand(); }};
};

// Creates a service. Some types of services immediately ask the hub to report values.
std::shared_ptr<VoxaService> MakeService(VoxaDevice& device, VoxaConnectInfo connectInfo,
                                         VoxaAttachedIOModeInformation modeInformation);

} // namespace Voxa
