#include "Models.h"

#include <stdexcept>

namespace HubSim {

namespace {

using enum Voxa::IOType;

// All hubs that can be simulated. Their port numbers are those of the real hubs (`devicesdk/DevicePort.cpp`).
const std::vector<HubModel> models{
    {Voxa::DeviceType::Hub64,
     "Robot",
     {2, 0, 0, 17},
     {{0, VQIOTypeInternalMotorWithTacho},
      {1, VQIOTypeInternalMotorWithTacho},
      {2, VQIOTypeGlintSensor},
      {3, VQIOTypeMotorWithTacho},
      {50, VQIOTypeRGBLight},
      {58, VQIOTypeInternalTiltSensorThreeAxis},
      {59, VQIOTypeCurrent},
      {60, VQIOTypeVoltage}}},
    {Voxa::DeviceType::Hub65,
     "Racer",
     {1, 1, 0, 4},
     {{0, VQIOTypeMotorWithTacho},
      {1, VQIOTypeMotorWithTacho},
      {50, VQIOTypeRGBLight},
      {59, VQIOTypeCurrent},
      {60, VQIOTypeVoltage}}},
    {Voxa::DeviceType::Hub65,
     "Lookout",
     {1, 1, 0, 4},
     {{0, VQIOTypeGlintSensor},
      {1, VQIOTypeTiltSensor},
      {50, VQIOTypeRGBLight},
      {59, VQIOTypeCurrent},
      {60, VQIOTypeVoltage}}},
    {Voxa::DeviceType::Hub128,
     "Digger",
     {1, 1, 0, 4},
     {{0, VQIOTypeGantrixMotorL},
      {1, VQIOTypeGantrixMotorL},
      {2, VQIOTypeGantrixColorSensor},
      {3, VQIOTypeGantrixDistanceSensor},
      {50, VQIOTypeRGBLight},
      {59, VQIOTypeCurrent},
      {60, VQIOTypeVoltage},
      {96, VQIOTypeGantrixTemperatureSensor},
      {97, VQIOTypeGantrix3AxisAccelerometer},
      {98, VQIOTypeGantrix3AxisGyroSensor},
      {99, VQIOTypeGantrix3AxisOrientationSensor}}},

    {Voxa::DeviceType::Hub32,
     "Tram",
     {1, 0, 0, 0},
     {{0, VQIOTypeTrainMotor}, {17, VQIOTypeRGBLight}, {18, VQIOTypePebbixTrainColorSensor}}},
    {Voxa::DeviceType::Hub33,
     "Tractor",
     {1, 0, 0, 0},
     {{0, VQIOTypeMotorWithTacho},
      {1, VQIOTypeMotorWithTacho},
      {50, VQIOTypeRGBLight},
      {63, VQIOTypePebbixTrainColorSensor}}},
    {Voxa::DeviceType::Hub66,
     "Remote",
     {1, 0, 0, 0},
     {{0, VQIOTypeRemoteControlButtonSensor},
      {1, VQIOTypeRemoteControlButtonSensor},
      {52, VQIOTypeRGBLight},
      {59, VQIOTypeVoltage}}},
    {Voxa::DeviceType::Hub67,
     "Knight",
     {1, 0, 0, 0},
     {{0, VQIOTypeORRINGameEngine},
      {1, VQIOTypeORRINGesture},
      {2, VQIOTypeORRINDisplay},
      {3, VQIOTypeORRINTag},
      {6, VQIOTypeVoltage}}},
    {Voxa::DeviceType::Hub68,
     "Wizard",
     {1, 0, 0, 0},
     {{0, VQIOTypeORRINGameEngine},
      {1, VQIOTypeORRINFriendship},
      {2, VQIOTypeORRINPants},
      {3, VQIOTypeORRINTag},
      {6, VQIOTypeVoltage}}},
    {Voxa::DeviceType::Hub131,
     "Rover",
     {1, 0, 0, 0},
     {{0, VQIOTypeGantrixAzureAngularMotorS},
      {1, VQIOTypeGantrixAzureAngularMotorS},
      {49, VQIOTypeRGBLight},
      {59, VQIOTypeCurrent},
      {60, VQIOTypeVoltage},
      {95, VQIOTypeGantrixThreeAxisGestureSensor},
      {96, VQIOTypeGantrixTemperatureSensor},
      {97, VQIOTypeGantrix3AxisAccelerometer},
      {98, VQIOTypeGantrix3AxisGyroSensor},
      {99, VQIOTypeGantrix3AxisOrientationSensor}}},
};

} // namespace

std::span<const HubModel> HubModels() {
    return models;
}

const HubModel& HubModelOf(const Voxa::DeviceType& type) {
    for (auto& model : models)
        if (model.type == type)
            return model;
    throw std::invalid_argument("No simulated hub is a " + ToText(type));
}

} // namespace HubSim
