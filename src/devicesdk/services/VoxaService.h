#pragma once

#include "devicesdk/IVoxaService.h"
#include "devicesdk/protocol/Messages.h"

namespace Voxa {

class VoxaDevice;

// Whatever is attached to a port. What the kinds of IO differ in stands in a table, see ServiceKinds.
class VoxaService final : public IVoxaService {
public:
    VoxaService(VoxaDevice& newDevice, VoxaConnectInfo newConnectInfo,
                VoxaAttachedIOModeInformation newModeInformation);

    const std::string& ServiceName() const override;
    ServiceState State() const override;
    const VoxaConnectInfo& ConnectInfo() const override;
    IVoxaDevice& Device() const override;

    const VoxaAttachedIOModeInformation& ModeInformation() const override;
    const VoxaModeInformation* ModeInformationForModeNo(int mode) const override;
    const VoxaModeInformation* ModeInformationForModeName(std::string_view modeName) const override;
    const VoxaInputFormat* InputFormat() const override;
    const VoxaInputFormatCombined* InputFormatCombined() const override;
    const VoxaValue* ValueForMode(int mode) const override;

    VoxaInputFormat DefaultInputFormat() const override;
    void UpdateInputFormat(const VoxaInputFormat& inputFormat) override;
    void UpdateCurrentInputFormatWithNewMode(int mode) override;
    void AddCombinedMode(int modeNumber, int deltaInterval) override;
    void ActivateCombinedModes() override;
    void ResetCombinedModesConfiguration() override;
    void SendReadValueRequest() override;
    void SendResetStateRequest() override;
    void SendCommand(const VoxaServiceCommand& command, Completion completionAction = {}) override;

    // What the hub tells its service. All of it may end with the service gone.

    void DidChangeState(ServiceState newState);
    // The link is down: what was asked of the hub will never be answered.
    void ResetQuaDisconnect();
    void HandleMessage(const MessagePortInputFormatSingle& message);
    void HandleMessage(const MessagePortInputFormatCombined& message);
    void HandleMessage(const MessagePortValueCombined& message);
    // Reads this port's part of a value message. False when it cannot tell where that part ends.
    bool DidUpdateValueData(ByteReader& reader);
    void DidReceiveFeedback(std::uint8_t feedback);
};

} // namespace Voxa
