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

// The motor, light or virtual machine (VM) that a service contains. Some sensors contain a light: a Glint sensor, which
// is a color sensor, has an RGB light, and a distance sensor has single-color lights.
enum class ServiceOutput {
    None,
    Motor,          // without a rotation sensor
    MotorWithTacho, // with a rotation sensor
    GantrixMotor,   // with a rotation sensor that also knows the absolute position
    RGBLight,
    SingleColorLight,
    LEDMatrix,
    VM
};

// Something that is attached to a port of a hub, such as a motor. The hub releases the service when it is detached or
// the hub disconnects. Keep an `Engine::Ref` to the service, which then becomes null.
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

    // These functions return what the hub has reported: the modes, the input format and the last value of each mode.
    // Unknown modes and values are null. The hub uses either `InputFormat` or `InputFormatCombined`, and the other one
    // is null. A change of the format clears all values.
    virtual const VoxaAttachedIOModeInformation& ModeInformation() const = 0;
    virtual const VoxaModeInformation* ModeInformationForModeNo(int mode) const = 0;
    virtual const VoxaModeInformation* ModeInformationForModeName(std::string_view modeName) const = 0;
    virtual const VoxaInputFormat* InputFormat() const = 0;
    virtual const VoxaInputFormatCombined* InputFormatCombined() const = 0;
    virtual const VoxaValue* ValueForMode(int mode) const = 0;

    // Most of these functions send requests to the hub. A new format is returned by the functions above once the hub
    // has confirmed it. `AddCombinedMode` sends nothing yet: `ActivateCombinedModes` requests all modes that were
    // added.
    virtual VoxaInputFormat DefaultInputFormat() const = 0;
    virtual void UpdateInputFormat(const VoxaInputFormat& inputFormat) = 0;
    virtual void UpdateCurrentInputFormatWithNewMode(int mode) = 0;
    virtual void AddCombinedMode(int modeNumber, int deltaInterval) = 0;
    virtual void ActivateCombinedModes() = 0;
    virtual void ResetCombinedModesConfiguration() = 0;
    virtual void SendReadValueRequest() = 0;
    virtual void SendResetStateRequest() = 0;

    // The completion is called once. Its argument tells whether the hub has carried out the command or, if the command
    // does not request feedback, whether it was sent.
    using Completion = std::function<void(bool)>;
    virtual void SendCommand(const VoxaServiceCommand& command, Completion completionAction = {}) = 0;

    // The arguments are the service, the old and the new value. A null pointer means that there is none.
    Engine::Event<IVoxaService&, ServiceState, ServiceState> OnStateUpdated;
    Engine::Event<IVoxaService&, const VoxaInputFormat*, const VoxaInputFormat*> OnInputFormatUpdated;
    Engine::Event<IVoxaService&, const VoxaInputFormatCombined*, const VoxaInputFormatCombined*>
        OnInputFormatCombinedUpdated;
    Engine::Event<IVoxaService&, const VoxaValue*, const VoxaValue&> OnValueDataUpdated;
};

} // namespace Voxa
