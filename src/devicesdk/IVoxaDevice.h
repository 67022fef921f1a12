#pragma once

#include "IVoxaService.h"
#include "devicesdk/protocol/DeviceType.h"
#include "devicesdk/protocol/HubRecords.h"
#include "engine/core/Event.h"

#include <memory>
#include <string>
#include <vector>

namespace Voxa {

class IVoxaVirtualServiceManager;

enum class DeviceState {
    DisconnectedAdvertising,
    DisconnectedNotAdvertising,
    Connecting,
    Interrogating,
    InterrogationFinished,
    InterrogationFailed
};

// Whether the hub is connected or being connected. This includes `InterrogationFailed`, because such a hub is connected
// until the radio has ended the connection.
constexpr bool HasLink(DeviceState state) {
    return state != DeviceState::DisconnectedAdvertising && state != DeviceState::DisconnectedNotAdvertising;
}

constexpr bool IsGettingReady(DeviceState state) {
    return state == DeviceState::Connecting || state == DeviceState::Interrogating;
}

// Tells why a hub was disconnected. `FailedToConnect` is never used: a failed attempt to connect is reported as
// `ConnectionLost`.
enum class DeviceDisconnectReason { Closed, ConnectionLost, FailedToConnect };

enum class DeviceFunction { CentralMode, PeripheralMode, IOPorts, ActsAsRemoteController, Unknown };

enum class DeviceCompatibleProtocolSpecificationVersionType {
    VQDeviceCompatibleProtocolVersionV2x,
    VQDeviceCompatibleProtocolVersionV3x,
    VQDeviceCompatibleProtocolVersionBootLoaderV3x,
    Unknown
};

// Faults that can be simulated for testing.
enum class BehaviourType { Regular, InterrogationFailure, TransferDisconnect, PacketLoss };

// The warnings that a hub can send. The values are the numbers that hub messages contain.
enum class HubAlertType { Unknown, LowVoltage, HighCurrent, LowSignalStrength, HighPowerUse };

enum class ValueEnableUpdateType {
    AdvName,
    ButtonState,
    UpdateRSSI,
    BatteryVoltage,
    LowBatteryVoltageAlert,
    HighCurrentAlert,
    LowSignalStrengthAlert,
    HighPowerUseAlert
};

enum class ValueUpdateType {
    VQDeviceRequestUpdateButtonState,
    VQDeviceRequestUpdateRSSI,
    VQDeviceRequestUpdateBatteryVoltage,
    VQDeviceRequestUpdateLowVoltageAlert,
    VQDeviceRequestUpdateHighCurrentAlert,
    VQDeviceRequestUpdateLowSignalStrengthAlert,
    VQDeviceRequestUpdateHighPowerUseAlert
};

enum class ValueResetType { VQDeviceResetTypeAdvName, VQDeviceResetTypeHardwareNetworkID };

// The errors that a hub can report. The values are the numbers that hub messages contain.
enum class MessageErrorType {
    VQMessageErrorTypeACK = 1,
    VQMessageErrorTypeNACK,
    VQMessageErrorTypeBufferOverFlow,
    VQMessageErrorTypeTimeout,
    VQMessageErrorTypeCommandNotRecognized,
    VQMessageErrorTypeInvalidUse
};

enum class MessageType {
    VQMessageTypeHubProperties = 1,
    VQMessageTypeHubActions = 2,
    VQMessageTypeHubAlerts = 3,
    VQMessageTypeHubAttachedIO = 4,
    VQMessageTypeError = 5,
    VQMessageTypeFirmwareUpdateBootMode = 16,
    VQMessageTypePortInformationRequest = 33,
    VQMessageTypePortModeInformationRequest = 34,
    VQMessageTypePortInputFormatSetupSingle = 65,
    VQMessageTypePortInputFormatSetupCombined = 66,
    VQMessageTypePortInformation = 67,
    VQMessageTypePortModeInformation = 68,
    VQMessageTypePortValueSingle = 69,
    VQMessageTypePortValueCombined = 70,
    VQMessageTypePortInputFormatSingle = 71,
    VQMessageTypePortInputFormatCombined = 72,
    VQMessageTypeVirtualPortSetup = 97,
    VQMessageTypePortOutputCommand = 129,
    VQMessageTypePortOutputCommandFeedback = 130,
    VQMessageTypeHubUnknown = 255
};

// The public interface of a hub. The object remains valid after the hub was switched off, as long as anybody holds a
// pointer to it. All events are raised on the main thread, before the corresponding events of the device manager.
class IVoxaDevice : public Engine::SelfHolding {
public:
    // Returns a shared pointer to this hub, for event handlers that want to keep the hub.
    std::shared_ptr<IVoxaDevice> Self() { return std::static_pointer_cast<IVoxaDevice>(shared_from_this()); }

    virtual const std::string& DeviceID() const = 0;
    virtual const std::string& DeviceName() const = 0;
    virtual DeviceSystemType SystemType() const = 0;
    virtual int SystemDeviceNumber() const = 0;
    DeviceType Type() const { return {SystemType(), SystemDeviceNumber()}; }
    virtual bool IsBootLoader() const = 0;
    virtual DeviceCompatibleProtocolSpecificationVersionType CompatibleProtocolSpecification() const = 0;
    virtual DeviceFunction SupportedFunctions() const = 0;

    virtual DeviceState State() const = 0;
    // Whether programs can use the hub. The state alone is not enough, because a hub in its bootloader also reaches
    // `InterrogationFinished`.
    bool IsReady() const { return State() == DeviceState::InterrogationFinished && !IsBootLoader(); }
    // `SetWillShutdown(true)` marks the hub as disconnected at once, without waiting for the radio to report it.
    virtual bool WillShutdown() const = 0;
    virtual void SetWillShutdown(bool willShutdown) = 0;

    // `DeviceInfo` is empty until the hub has reported it, and is cleared by each new connection.
    virtual const VoxaDeviceInfo& DeviceInfo() const = 0;
    virtual const VoxaManufacturerData& ManufactureData() const = 0;
    virtual bool ButtonPressed() const = 0;
    virtual int BatteryLevel() const = 0; // percent
    virtual int RSSIValue() const = 0;    // as measured by the tablet or phone
    virtual int HubCalculatedRSSIValue() const = 0;
    virtual int WriteMTUSize() const = 0;           // -1 until it is reported
    virtual int LastConnectedNetworkId() const = 0; // -1 until it is reported
    virtual bool IsAlertHigh(HubAlertType type) const = 0;

    // Except for `IsValidDeviceNameLength`, these functions send requests to the hub, and the values above change when
    // the hub responds. All of these functions throw if the hub is in its bootloader.
    virtual bool IsValidDeviceNameLength(std::string_view name) const = 0;
    virtual void UpdateDeviceName(std::string_view name) = 0;
    virtual void SetConnectedNetworkID(int networkID) = 0;
    virtual void EnableBusyIndication(bool enable) = 0;
    virtual void EnableValueUpdates(bool enable, ValueEnableUpdateType type) = 0;
    virtual void UpdateValueForType(ValueUpdateType type) = 0;
    virtual void ResetValueForType(ValueResetType type) = 0;
    virtual void SetupVirtualMotorPair(int portID1, int portID2) = 0;
    virtual void DisconnectVirtualMotorPair(int portID) = 0;

    // Everything that is attached to the hub, in the order in which it was found. The `Find` functions return null if
    // there is no match.
    using ServiceList = std::vector<std::shared_ptr<IVoxaService>>;
    virtual ServiceList Services() const = 0;
    virtual ServiceList InterternalServices() const = 0;
    virtual ServiceList ExternalServices() const = 0;
    virtual std::shared_ptr<IVoxaService> FindService(IOType type, bool virtualConnection) const = 0;
    virtual std::shared_ptr<IVoxaService> FindService(int portID) const = 0;
    virtual std::shared_ptr<IVoxaService> FindVirtualService(int portID1, int portID2) const = 0;
    // Returns the object that pairs the hub's motors. It can be null before the first service is found, and is null
    // after the hub has disappeared.
    virtual IVoxaVirtualServiceManager* VirtualServiceManger() const = 0;

    virtual const std::vector<BehaviourType>& DeviceBehaviours() const = 0;
    virtual void SetDeviceBehaviours(std::vector<BehaviourType> behaviourTypes) = 0;

    Engine::Event<IVoxaDevice&, DeviceState, DeviceState> OnDeviceStateUpdated; // the old and the new state
    Engine::Event<IVoxaDevice&, const VoxaDeviceInfo&> OnDeviceInfoUpdated;
    Engine::Event<IVoxaDevice&, const VoxaManufacturerData&, const VoxaManufacturerData&> OnManufacturerDataUpdated;
    Engine::Event<IVoxaDevice&, const std::string&> OnNameUpdated;
    Engine::Event<IVoxaDevice&, bool> OnButtonStateUpdated;
    Engine::Event<IVoxaDevice&, int> OnBatteryLevelPercentageUpdated;
    Engine::Event<IVoxaDevice&, int> OnRSSIValueUpdated;
    Engine::Event<IVoxaDevice&, int> OnHubCalculatedRSSIValueUpdated;
    Engine::Event<IVoxaDevice&, int> OnWriteMTUSizeReceived;
    Engine::Event<IVoxaDevice&, HubAlertType, bool> OnAlertStateUpdated;
    Engine::Event<IVoxaDevice&, IVoxaService&, bool> OnServiceConnectionChanged; // true if connected
    Engine::Event<IVoxaDevice&> OnDeviceWillSwitchOff;
    Engine::Event<IVoxaDevice&> OnDeviceWillDisconnect;
    Engine::Event<IVoxaDevice&> OnDeviceWillGoIntoBootMode;
    Engine::Event<IVoxaDevice&, MessageErrorType, const std::string&, MessageType> OnDidExperienceError;
};

} // namespace Voxa
