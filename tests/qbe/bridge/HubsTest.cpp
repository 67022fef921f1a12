#include "BridgeTest.h"

using namespace Programming;
using Voxa::DeviceType;

namespace {

struct HubsOfAProgram : BridgeTest {
    std::vector<int> commands{0, 0}; // the number of output commands that each hub has received

    HubsOfAProgram() : BridgeTest({DeviceType::Hub32, DeviceType::Hub32}) {
        bridge->ContinueExecutionOnDeviceOrServiceDisconnect = true;
        for (std::size_t i = 0; i < hubs.size(); ++i)
            hubs[i]->listener = [this, i](auto packet) {
                commands[i] += packet[2] == int(Voxa::MessageType::VQMessageTypePortOutputCommand);
            };
    }
    void Connect(std::size_t hub) {
        auto& manager = *Voxa::VoxaDeviceManager::Instance();
        manager.Scan();
        Until([&] { return manager.Devices().size() == hubs.size(); });
        auto device = manager.FindVoxaDevice(hubs[hub]->ID());
        addresses->TryGetAddressForVoxaDevice(*device);
        manager.ConnectToDevice(*device);
        Until([&] { return device->State() == Voxa::DeviceState::InterrogationFinished; });
        Frames(60);
    }
};

TEST_F(HubsOfAProgram, GoOnWhenAnotherOneIsConnected) {
    auto handle = Open(bridge->ProjectHandler.CreateProject());
    Connect(0);
    DragBehind("Start", "WaitForTime");
    handle->StartExecution();
    Frames(5);
    commands = {0, 0};
    Connect(1);
    EXPECT_EQ(commands[0], 0);
    EXPECT_GT(commands[1], 0);

    // Because there is a new hub, the next start first runs the calibration blocks of the project again. The running
    // program has to end before that.
    std::optional<bool> hasBegun;
    handle->StartExecution([&](bool begun) { hasBegun = begun; });
    Until([&] { return hasBegun.has_value(); });
    EXPECT_TRUE(*hasBegun);
    EXPECT_EQ(handle->CurrentUnrest(), Unrest::StripRunning);
}

TEST_F(HubsOfAProgram, TakeTheirTurningMotorsWithThem) {
    Connect(0);
    auto handle = Open(bridge->ProjectHandler.CreateProject());
    DragBehind("Start", "MotorPower");
    handle->StartExecution();
    Frames(20);
    EXPECT_EQ(handle->CurrentUnrest(), Unrest::HardwareNotAtRest);
    hubs[0]->DropLink();
    Until([&] { return handle->CurrentUnrest() == Unrest::None; });
}

TEST_F(HubsOfAProgram, TellTheirValuesWhileAProjectIsOpenThatReadsThem) {
    Connect(0);
    auto info = bridge->ProjectHandler.CreateProject();
    Open(info);
    DragIn("ColorSensorColorID", {0, 0});
    auto sensor = Voxa::VoxaDeviceManager::Instance()
                      ->FindVoxaDevice(hubs[0]->ID())
                      ->FindService(Voxa::IOType::VQIOTypePebbixTrainColorSensor, false);
    auto tells = [&] {
        Frames(20);
        return sensor->InputFormat()->NotificationsEnabled ? sensor->InputFormat()->Mode : -1;
    };
    EXPECT_EQ(tells(), 0);
    // Something else changes the mode of the sensor. Opening the project again must set the mode that its blocks need.
    sensor->UpdateCurrentInputFormatWithNewMode(2);
    EXPECT_EQ(tells(), 2);
    Close();
    EXPECT_EQ(tells(), -1);
    Open(info);
    EXPECT_EQ(tells(), 0);
}

} // namespace
