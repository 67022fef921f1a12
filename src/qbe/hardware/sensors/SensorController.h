#pragma once

#include "MockVoxaValues.h"
#include "foundation/managers/IManager.h"
#include "qbe/hardware/VoxaDeviceServiceLocator.h"
#include "qbe/records/PBlockVisitor.h"

#include <map>
#include <set>

namespace Programming {

// The modes that the program reads, for each type of sensor. An empty set means the default mode.
using ActiveSensors = std::map<Voxa::IOType, std::set<int>>;

// Switches on the sensors that the open project reads, and stores their latest readings. Motors with a rotation
// sensor and a few other services are always on.
class SensorController final : public Engine::Trackable, public Common::IManager {
public:
    static Engine::Ref<SensorController> Instance;

    SensorController() : activeSensorVisitor(*this) {}

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    void UpdateActiveSensors(ActiveSensors sensors);
    // Changes the mode of a sensor until `RestoreModes` is called, which happens when the program is stopped or when
    // the next one starts.
    void ChangeMode(Voxa::IVoxaService& sensor, const Voxa::VoxaInputFormat& format);
    void RestoreModes();

    // Returns the latest reading of the service in this mode, or null if there is none. The result is valid until the
    // next event of a hub. If `generateMockValues` is set, the result is a random reading, which is only valid until
    // the next call.
    const Voxa::VoxaValue* LatestReading(const ServicePointer& service, int mode);
    // Returns the latest reading that any sensor of this type, on any hub, has reported in this mode.
    const Voxa::VoxaValue* LatestReading(Voxa::IOType type, int mode);

    // Returns whether the sensor has reported a value since it was switched on, and has a reading in one of these
    // modes. An earlier reading may be out of date.
    bool IsReporting(const ServicePointer& service, const std::set<int>& modes);

    // Returns whether a sensor that the program reads was switched on, but has not reported a value yet.
    bool IsAwaitingReadings();

    // Replaces the latest position of a motor after a command has set its position counter. The hub itself only reports
    // the new position a moment later, when the next blocks may already have read it. For a pair of motors, `positions`
    // has one value for each motor. For a single motor, only the first value counts.
    void SetPositions(const Voxa::IVoxaService& motor, std::array<int, 2> positions);

    std::vector<ServicePointer> ServicesForIOType(Voxa::IOType type) const;

    // Raised when a service is connected (true) or unplugged (false), but not when its whole hub disconnects.
    Engine::Event<Voxa::IVoxaService&, bool> OnServiceConnectionStateChanged;

private:
    // Finds out which sensors the blocks of the open project read.
    class ActiveSensorVisitor final : public PBlockVisitor {
    public:
        explicit ActiveSensorVisitor(SensorController& newController) : controller(newController) {}
        void OnVisitingBegins() override { activeSensors.clear(); }
        void VisitBlock(PBlock& block) override;
        void OnVisitingEnded() override { controller.UpdateActiveSensors(activeSensors); }

    private:
        SensorController& controller;
        ActiveSensors activeSensors;
    };

    struct Sensor {
        ServicePointer Service;
        const Voxa::IVoxaDevice* Device;
        std::map<int, Voxa::VoxaValue> Readings; // by their modes
        bool IsReporting = false;
    };

    void HandleDeviceStateUpdated(Voxa::IVoxaDevice& device, Voxa::DeviceState oldState, Voxa::DeviceState newState);
    void HandleServiceConnectionChanged(Voxa::IVoxaDevice& device, Voxa::IVoxaService& service, bool connected);
    void DidUpdateInputFormat(Voxa::IVoxaService& service, const Voxa::VoxaInputFormat*,
                              const Voxa::VoxaInputFormat* format);
    void DidUpdateValueData(Voxa::IVoxaService& service, const Voxa::VoxaValue*, const Voxa::VoxaValue& newValue);

    void Take(const Voxa::IVoxaDevice& device, const ServicePointer& service);
    template <class Condition>
    void ForgetIf(Condition condition);
    Sensor* Find(const Voxa::IVoxaService* service);
    void RegisterForValueUpdates(Voxa::IVoxaService& service) const;

    ActiveSensorVisitor activeSensorVisitor;
    ActiveSensors activeSensors;
    std::vector<Sensor> sensors;                                 // in the order in which they were connected
    std::vector<Engine::Ref<Voxa::IVoxaService>> changedSensors; // by `ChangeMode`
    std::map<std::pair<Voxa::IOType, int>, const Voxa::VoxaValue*> latestReadings;

    bool generateMockValues = false;
    MockVoxaValues mockVoxaValues;
};

} // namespace Programming
