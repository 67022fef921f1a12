#pragma once

#include "CombinedModeBuilder.h"
#include "ServiceCommandTracker.h"
#include "ServiceKinds.h"
#include "devicesdk/IVoxaService.h"

#include <map>
#include <optional>

namespace Voxa {

class VoxaDevice;

// Whatever is attached to a port. What kinds of IO differ in stands in a table, see ServiceKinds.cpp.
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

    // A command was done, and there is room for the next one.
    Engine::Event<> OnReadyForNextCommand;
    // A command that was to wait for its turn was refused.
    Engine::Event<> OnSendBufferFull;

    // What the hub tells its service.

    void DidChangeState(ServiceState newState);
    // The link is down: what was asked of the hub will never be answered.
    void ResetQuaDisconnect();
    void HandleMessage(const MessagePortInputFormatSingle& message);
    void HandleMessage(const MessagePortInputFormatCombined& message);
    void HandleMessage(const MessagePortValueCombined& message);
    // Reads this port's part of a value message. False when it cannot tell where that part ends.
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
    std::vector<ModeDataSet> pendingModeDataSets; // of a combined format that the hub has not confirmed yet
    std::map<int, std::shared_ptr<const VoxaValue>> valueByMode;
    ServiceCommandTracker commandTracker{[this] { OnReadyForNextCommand(); }};
};

// Some kinds ask their hub for values from the beginning.
std::shared_ptr<VoxaService> MakeService(VoxaDevice& device, VoxaConnectInfo connectInfo,
                                         VoxaAttachedIOModeInformation modeInformation);

} // namespace Voxa
