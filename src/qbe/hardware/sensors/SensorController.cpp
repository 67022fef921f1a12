#include "SensorController.h"

#include "SensorSources.h"
#include "devicesdk/ModeNumbers.h"
#include "foundation/logging/Log.h"
#include "qbe/model/BlockDefinitionManager.h"
#include "qbe/persistence/RecordVisitors.h"
#include "qbe/records/FeatureManager.h"

namespace Programming {

static Logger::ILog& log = Logger::LogManager::GetLogger("Programming.SensorController");

using namespace Voxa;

Engine::Ref<SensorController> SensorController::Instance;

namespace {

// The modes that a service always reports together. Empty for services that usually report one mode at a time.
std::vector<int> CombinedModes(const IVoxaService& service) {
    if (service.Output() == ServiceOutput::MotorWithTacho)
        return {MotorWithTachoMode::Speed, MotorWithTachoMode::Position};
    if (service.Output() == ServiceOutput::GantrixMotor)
        return {MotorWithTachoMode::AbsolutePosition, MotorWithTachoMode::Speed, MotorWithTachoMode::Position};
    if (service.Output() == ServiceOutput::VM)
        return {VoxaZundraVMMode::Status, VoxaZundraVMMode::Canvas, VoxaZundraVMMode::Variable};
    if (service.IoType() == IOType::VQIOTypeInternalTiltSensorThreeAxis)
        return {VQTiltSensorThreeAxisMode::Orientation, VQTiltSensorThreeAxisMode::Angle,
                VQTiltSensorThreeAxisMode::Impact, VQTiltSensorThreeAxisMode::Acceleration};
    return {};
}

// Returns whether the service reports its values even if no reporter in the program reads them. For example, the block
// `TachoMotorSpeedAbsolutePosition` needs the position of the motor.
bool IsAlwaysActive(const IVoxaService& service) {
    return service.IsTachoMotor() || service.Output() == ServiceOutput::VM ||
           service.IoType() == IOType::VQIOTypeGlintSensor;
}

bool CanCombine(const IVoxaService& service, const std::set<int>& modes) {
    std::uint32_t wanted = 0;
    for (int mode : modes)
        wanted |= 1u << mode;
    return std::ranges::any_of(service.ModeInformation().AllowedModeCombinationMasks,
                               [&](auto mask) { return (mask & wanted) == wanted; });
}

// Glint sensors usually report color, distance and reflected light together, in the mode `Spec1`. A program can switch
// them to a mode that reports only one of these values. Converts such a reading to one in the mode `Spec1`, so that the
// usual blocks can read it. The missing values become "nothing detected". Returns nothing for readings in other modes.
std::optional<VoxaValue> AsCompleteReading(const VoxaValue& value) {
    using namespace VQGlintSensorMode;
    constexpr std::pair<int, std::size_t> parts[]{{Color, 0}, {Detect, 1}, {Reflection, 3}};
    auto part = std::ranges::find(parts, value.Mode, [](auto& row) { return row.first; });
    if (part == std::end(parts) || value.RawValues.empty())
        return std::nullopt;
    constexpr float noColor = -1, farAway = 10;
    VoxaValue complete;
    complete.Mode = Spec1;
    complete.RawValues = {noColor, farAway, 0, 0};
    complete.RawValues[part->second] = value.RawValues[0];
    return complete;
}

void Unregister(IVoxaService& service) {
    if (service.InputFormatCombined())
        return service.ResetCombinedModesConfiguration();
    service.UpdateInputFormat({.PortID = service.ConnectInfo().PortID,
                               .Type = service.IoType(),
                               .Mode = 0,
                               .DeltaInterval = 0,
                               .NotificationsEnabled = false});
}

} // namespace

void SensorController::ActiveSensorVisitor::VisitBlock(PBlock& block) {
    auto definition = BlockDefinitionManager::Instance->GetBlockDefinition(block.operation);
    auto reporter = std::dynamic_pointer_cast<DataBlockDefinition>(definition);
    if (!reporter)
        return;
    for (auto type : reporter->HardwareTypeIds())
        activeSensors[type].merge(ModesReadBy(block.operation, type));
}

std::optional<Common::ManagerTypes> SensorController::DependencyTypes() const {
    return Common::DependsOn<FeatureManager>();
}

void SensorController::Initialize(const Common::ManagerBundle* managers) {
    Instance = this;
    log.Debug("Instantiating SensorController");
    auto& features = *managers->GetManager<FeatureManager>();
    generateMockValues = features.FeatureIsEnabled(Feature::FakeHWReporterInput);
    features.OnFeatureToggled.Add(this, [this](Feature feature, bool isOn) {
        if (feature == Feature::FakeHWReporterInput)
            generateMockValues = isOn;
    });
    BlockVisitorList::Current().AddBlockVisitor(activeSensorVisitor);

    auto& manager = *DeviceConnection::Current().DeviceManager;
    manager.OnDeviceStateUpdated.Add(this, &SensorController::HandleDeviceStateUpdated);
    for (auto& device : manager.DevicesConnected(true)) {
        HandleDeviceStateUpdated(*device, device->State(), device->State());
        for (auto& service : device->Services())
            Take(*device, service);
    }
}

void SensorController::TearDown() {
    BlockVisitorList::Current().RemoveBlockVisitor(activeSensorVisitor);
}

void SensorController::UpdateActiveSensors(ActiveSensors newSensors) {
    auto oldSensors = std::exchange(activeSensors, std::move(newSensors));
    for (auto& sensor : sensors) {
        auto& service = *sensor.Service;
        auto before = oldSensors.find(service.IoType()), now = activeSensors.find(service.IoType());
        bool wasActive = before != oldSensors.end(), isActive = now != activeSensors.end();
        // Tacho motors, hub VMs and the tilt sensor of a hub always report the same modes. Setting these modes again
        // would keep a slow link busy for a second, and commands would have to wait.
        if (!CombinedModes(service).empty() && (IsAlwaysActive(service) || wasActive == isActive))
            continue;
        if (isActive && (!wasActive || before->second != now->second)) {
            log.Debug("Adding active sensor for ", service.IoType());
            sensor.IsReporting = sensor.IsReporting && (wasActive || IsAlwaysActive(service));
            RegisterForValueUpdates(service);
        } else if (wasActive && !isActive && !IsAlwaysActive(service)) {
            log.Debug("Removing active sensor for ", service.IoType());
            Unregister(service);
        }
    }
}

void SensorController::ChangeMode(IVoxaService& sensor, const VoxaInputFormat& format) {
    sensor.UpdateInputFormat(format);
    if (std::ranges::find(changedSensors, &sensor, &Engine::Ref<IVoxaService>::Get) == changedSensors.end())
        changedSensors.emplace_back(sensor);
}

void SensorController::RestoreModes() {
    for (auto& sensor : std::exchange(changedSensors, {}))
        if (sensor && (IsAlwaysActive(*sensor) || activeSensors.contains(sensor->IoType())))
            RegisterForValueUpdates(*sensor);
}

void SensorController::RegisterForValueUpdates(IVoxaService& service) const {
    auto modes = CombinedModes(service);
    auto format = service.DefaultInputFormat();
    auto active = activeSensors.find(service.IoType());
    if (modes.empty() && active != activeSensors.end()) {
        auto& wanted = active->second;
        if (wanted.size() == 1)
            format.Mode = *wanted.begin();
        else if (!wanted.empty() && CanCombine(service, wanted))
            modes.assign(wanted.begin(), wanted.end());
        else if (!wanted.empty())
            log.Warn(service.IoType(), " tells only its usual mode, though the program reads others, too");
    }
    if (modes.empty())
        return service.UpdateInputFormat(format);
    for (int mode : modes)
        service.AddCombinedMode(mode, 1);
    log.Debug("Activating combined modes for ", service.IoType());
    service.ActivateCombinedModes();
}

// Begins to watch what is plugged into a connected hub, and forgets the sensors of a disconnected hub. Finds these by
// their `Device`, because the hub no longer lists them.
void SensorController::HandleDeviceStateUpdated(IVoxaDevice& device, DeviceState oldState, DeviceState newState) {
    log.Info("HandleDeviceStateUpdated: ", device.DeviceID(), "@", std::hash<const void*>()(&device), ": ", oldState,
             " -> ", newState);
    device.OnServiceConnectionChanged.Remove(this, &SensorController::HandleServiceConnectionChanged);
    if (HasLink(newState))
        device.OnServiceConnectionChanged.Add(this, &SensorController::HandleServiceConnectionChanged);
    else
        ForgetIf([&](auto& sensor) { return sensor.Device == &device; });
}

void SensorController::HandleServiceConnectionChanged(IVoxaDevice& device, IVoxaService& service, bool connected) {
    if (connected)
        Take(device, device.FindService(service.ConnectInfo().PortID));
    else
        ForgetIf([&](auto& sensor) { return sensor.Service.get() == &service; });
    OnServiceConnectionStateChanged(service, connected);
}

void SensorController::Take(const IVoxaDevice& device, const ServicePointer& service) {
    sensors.push_back({service, &device, {}});
    service->OnInputFormatUpdated.Add(this, &SensorController::DidUpdateInputFormat);
    service->OnValueDataUpdated.Add(this, &SensorController::DidUpdateValueData);
    log.Debug("Did register delegate for service ", service->IoType());
    if (IsAlwaysActive(*service) || activeSensors.contains(service->IoType()))
        RegisterForValueUpdates(*service);
}

template <class Condition>
void SensorController::ForgetIf(Condition condition) {
    std::erase_if(sensors, [&](auto& sensor) {
        if (!condition(sensor))
            return false;
        sensor.Service->OnInputFormatUpdated.Remove(this, &SensorController::DidUpdateInputFormat);
        sensor.Service->OnValueDataUpdated.Remove(this, &SensorController::DidUpdateValueData);
        log.Debug("Did unregister delegate for service ", sensor.Service->IoType());
        std::erase_if(latestReadings, [&](auto& reading) { return reading.first.first == sensor.Service->IoType(); });
        return true;
    });
}

// Deletes the readings of the previous modes, because they are no longer updated. Services that report several modes
// together update all of them. Hubs may confirm each of these modes, which must not delete the others.
void SensorController::DidUpdateInputFormat(IVoxaService& service, const VoxaInputFormat*,
                                            const VoxaInputFormat* format) {
    auto sensor = Find(&service);
    if (!sensor || !format || !CombinedModes(service).empty())
        return;
    std::erase_if(sensor->Readings, [&](auto& reading) {
        if (reading.first == format->Mode)
            return false;
        std::erase_if(latestReadings, [&](auto& latest) { return latest.second == &reading.second; });
        return true;
    });
}

void SensorController::DidUpdateValueData(IVoxaService& service, const VoxaValue*, const VoxaValue& newValue) {
    if (auto sensor = Find(&service)) {
        auto& reading = sensor->Readings[newValue.Mode];
        reading = newValue;
        sensor->IsReporting = true;
        log.Verbose("Did update value for port {Type=", service.IoType(), ", Port=", service.ConnectInfo().PortID,
                    ", DeviceID=", sensor->Device->DeviceID(), "}: ", newValue);
        latestReadings[{service.IoType(), newValue.Mode}] = &reading;
        if (auto complete = AsCompleteReading(newValue); complete && service.IoType() == IOType::VQIOTypeGlintSensor)
            DidUpdateValueData(service, nullptr, *complete);
    }
}

SensorController::Sensor* SensorController::Find(const IVoxaService* service) {
    auto found = std::ranges::find_if(sensors, [&](auto& sensor) { return sensor.Service.get() == service; });
    return found == sensors.end() ? nullptr : &*found;
}

const VoxaValue* SensorController::LatestReading(const ServicePointer& service, int mode) {
    if (generateMockValues)
        return &mockVoxaValues.Draw(service ? service->IoType() : IOType::VQIOTypeMotor, mode);
    auto sensor = service ? Find(service.get()) : nullptr;
    if (!sensor)
        return nullptr;
    auto found = sensor->Readings.find(mode);
    return found == sensor->Readings.end() ? nullptr : &found->second;
}

const VoxaValue* SensorController::LatestReading(IOType type, int mode) {
    if (generateMockValues)
        return &mockVoxaValues.Draw(type, mode);
    auto found = latestReadings.find({type, mode});
    return found == latestReadings.end() ? nullptr : found->second;
}

bool SensorController::IsReporting(const ServicePointer& service, const std::set<int>& modes) {
    if (generateMockValues)
        return true;
    auto sensor = service ? Find(service.get()) : nullptr;
    return sensor && sensor->IsReporting &&
           std::ranges::any_of(modes, [&](int mode) { return sensor->Readings.contains(mode); });
}

bool SensorController::IsAwaitingReadings() {
    return std::ranges::any_of(sensors, [this](auto& sensor) {
        auto active = activeSensors.find(sensor.Service->IoType());
        if (active == activeSensors.end())
            return false;
        // After a change of the mode, there are only readings in the previous mode until the hub has answered.
        auto& modes = active->second;
        return modes.empty() ? !sensor.IsReporting : !IsReporting(sensor.Service, modes);
    });
}

void SensorController::SetPositions(const IVoxaService& motor, std::array<int, 2> positions) {
    auto set = [this](const IVoxaService* service, int position) {
        auto sensor = Find(service);
        if (!sensor)
            return;
        if (auto found = sensor->Readings.find(MotorWithTachoMode::Position); found != sensor->Readings.end())
            found->second.RawValues = {static_cast<float>(position)};
    };
    set(&motor, positions[0]);
    if (!Find(&motor))
        return;
    auto& info = motor.ConnectInfo();
    if (info.VirtualConnection) {
        set(motor.Device().FindService(info.PortID1).get(), positions[0]);
        set(motor.Device().FindService(info.PortID2).get(), positions[1]);
        return;
    }
    // A pair reports the position of its first motor.
    for (auto& pair : motor.Device().Services())
        if (pair->ConnectInfo().VirtualConnection && pair->ConnectInfo().PortID1 == info.PortID)
            set(pair.get(), positions[0]);
}

std::vector<ServicePointer> SensorController::ServicesForIOType(IOType type) const {
    std::vector<ServicePointer> found;
    for (auto& sensor : sensors)
        if (sensor.Service->IoType() == type)
            found.push_back(sensor.Service);
    return found;
}

} // namespace Programming
