#pragma once

#include "PortModes.h"
#include "devicesdk/protocol/HubRecords.h"
#include "engine/core/Event.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Voxa {

class IVoxaDevice;
class VoxaServiceCommand;

enum class ServiceState { Connected, Disconnected };

// What a service can be told to do, whatever else it is: a Glint sensor has an RGB light, a distance sensor plain ones.
enum class ServiceOutput {
    None,
    Motor,          // without a rotation sensor
    MotorWithTacho, // as are Gantrix motors, but these hold their position
    GantrixMotor,
    RGBLight,
    SingleColorLight,
    LEDMatrix,
    VM
};

// Something attached to a port of a hub. The hub owns it until it is detached or the hub disconnects; a `Ref` tells.
class IVoxaService : public Engine::SelfHolding {
public:
    virtual const std::string& ServiceName() const = 0;
    virtual ServiceState State() const = 0;
    virtual const VoxaConnectInfo& ConnectInfo() const = 0;
    virtual IVoxaDevice& Device() const = 0;
    IOType IoType() const { return ConnectInfo().Type; }
    bool IsInternalService() const { return ConnectInfo().IsInternal(); }
    ServiceOutput Output() const;
    bool IsTachoMotor() const {
        return Output() == ServiceOutput::MotorWithTacho || Output() == ServiceOutput::GantrixMotor;
    }
    bool IsMotor() const { return Output() == ServiceOutput::Motor || IsTachoMotor(); }

    // None before the mode was described, the format confirmed, or the first value received.
    virtual const VoxaAttachedIOModeInformation& ModeInformation() const = 0;
    virtual const VoxaModeInformation* ModeInformationForModeNo(int mode) const = 0;
    virtual const VoxaModeInformation* ModeInformationForModeName(std::string_view modeName) const = 0;
    virtual const VoxaInputFormat* InputFormat() const = 0;
    virtual const VoxaInputFormatCombined* InputFormatCombined() const = 0;
    virtual const VoxaValue* ValueForMode(int mode) const = 0;

    // Requests: the formats above change when the hub confirms them.
    virtual VoxaInputFormat DefaultInputFormat() const = 0;
    virtual void UpdateInputFormat(const VoxaInputFormat& inputFormat) = 0;
    virtual void UpdateCurrentInputFormatWithNewMode(int mode) = 0;
    virtual void AddCombinedMode(int modeNumber, int deltaInterval) = 0;
    virtual void ActivateCombinedModes() = 0;
    virtual void ResetCombinedModesConfiguration() = 0;
    virtual void SendReadValueRequest() = 0;
    virtual void SendResetStateRequest() = 0;

    // The completion is called exactly once, with whether the hub carried the command out.
    using Completion = std::function<void(bool)>;
    virtual void SendCommand(const VoxaServiceCommand& command, Completion completionAction = {}) = 0;

    // The service, then old and new; there may be no old one.
    Engine::Event<IVoxaService&, ServiceState, ServiceState> OnStateUpdated;
    Engine::Event<IVoxaService&, const VoxaInputFormat*, const VoxaInputFormat*> OnInputFormatUpdated;
    Engine::Event<IVoxaService&, const VoxaInputFormatCombined*, const VoxaInputFormatCombined*>
        OnInputFormatCombinedUpdated;
    Engine::Event<IVoxaService&, const VoxaValue*, const VoxaValue&> OnValueDataUpdated;
};

} // namespace Voxa
