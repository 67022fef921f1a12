#pragma once

#include "MockVoxaValues.h"
#include "foundation/managers/IManager.h"
#include "qbe/hardware/VoxaDeviceServiceLocator.h"
#include "qbe/records/PBlockVisitor.h"

#include <map>
#include <set>

namespace Programming {

// For each type of sensor, the modes that a program reads; none for the sensor's usual one.
using ActiveSensors = std::map<Voxa::IOType, std::set<int>>;

// Sensors tell their values while the open project has a reporter for them, motors and a few others always. Knows what
// each of them has told last.
class SensorController final : public Engine::Trackable, public Common::IManager {
public:
    static Engine::Ref<SensorController> Instance;

    SensorController() : activeSensorVisitor(*this) {}

    void Initialize(const Common::ManagerBundle* managers) override;
    void TearDown() override;
    std::optional<Common::ManagerTypes> DependencyTypes() const override;

    void UpdateActiveSensors(ActiveSensors sensors);

    // None before there is one. It holds until the next event of a hub; a random one until the next reading.
    const Voxa::VoxaValue* LatestReading(const ServicePointer& service, int mode);
    // The newest of any hub.
    const Voxa::VoxaValue* LatestReading(Voxa::IOType type, int mode);

    std::vector<ServicePointer> ServicesForIOType(Voxa::IOType type) const;

    // Whether it is connected now. Those of a hub that is lost go without a word.
    Engine::Event<Voxa::IVoxaService&, bool> OnServiceConnectionStateChanged;

private:
    // Learns from the blocks which sensors they need.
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
    std::vector<Sensor> sensors; // in the order in which they were connected
    std::map<std::pair<Voxa::IOType, int>, const Voxa::VoxaValue*> latestReadings;

    bool generateMockValues = false;
    MockVoxaValues mockVoxaValues;
};

} // namespace Programming
