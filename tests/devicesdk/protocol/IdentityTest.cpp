#include "devicesdk/DevicePort.h"
#include "devicesdk/IOADClient.h"
#include "devicesdk/IVoxaDeviceHost.h"
#include "devicesdk/IVoxaVirtualServiceManager.h"
#include "tests/devicesdk/FakeVoxaDevice.h"
#include "tests/foundation/LogRecorder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Voxa;
using testing::ElementsAre;
using testing::ThrowsMessage;

namespace {

TEST(HubTypes, AreKnownByNameAndByTheirAdvertisedByte) {
    EXPECT_EQ(DeviceTypeFromString("HUB65"), DeviceType::Hub65);
    EXPECT_EQ(StringFromDeviceType(DeviceType::FromAdvertisedByte(0x41)), "Hub65");
    EXPECT_EQ(std::hash<DeviceType>()(DeviceType::Hub65), 9018u);
    EXPECT_THAT([] { DeviceTypeFromString("Hub70"); },
                ThrowsMessage<std::invalid_argument>("Unkown device Hub70, add it in DeviceTypeExtensions"));
    EXPECT_THAT(
        [] {
            StringFromDeviceType({DeviceSystemType::VoxaSystem1, 9});
        },
        ThrowsMessage<std::invalid_argument>("Unkown device DeviceType info: DeviceSystemType: VoxaSystem1 "
                                             "SystemDeviceNumber: 9, add it in DeviceTypeExtensions"));
    EXPECT_TRUE(DeviceTypeGroup::OAD.Contains(DeviceType::Hub132));
    EXPECT_FALSE(DeviceTypeGroup::OAD.Contains(DeviceType::Hub131));
}

TEST(IOTypeGroups, KeepTheirOrder) {
    using namespace IOTypes;
    ASSERT_EQ(HasUARTConnection.size(), 12u);
    EXPECT_EQ(HasUARTConnection.front(), IOType::VQIOTypeMotorWithTacho);
    EXPECT_EQ(HasUARTConnection.back(), IOType::VQIOTypeMoveSensor);
    EXPECT_EQ(AllMotors.back(), IOType::VQIOTypeQXMotor);
    EXPECT_EQ(All.size(), 40u);
    EXPECT_FALSE(Contains(All, IOType::VQIOTypeZundraVM));
    EXPECT_EQ(AllEvenUnknown[255], static_cast<IOType>(255));
    EXPECT_EQ(ToText(IOType::VQIOTypeLight), "VQIOTypeLight");
    EXPECT_EQ(ToText(static_cast<IOType>(3)), "3");
}

TEST(Revisions, SurviveTheHubsForm) {
    std::uint8_t bytes[]{0x24, 0x02, 0x05, 0x21};
    auto revision = VoxaRevision::Parse(bytes);
    EXPECT_EQ(revision.RevisionString(), "2.1.05.0224");
    EXPECT_THAT(revision.Unparse(), testing::ElementsAreArray(bytes));
    EXPECT_EQ(VoxaRevision::Parse(std::array<std::uint8_t, 2>{0x10, 0}).RevisionString(), "0.0.00.0010");
    EXPECT_EQ(VoxaRevision::Parse({}).RevisionString(), "0.0.00.0000");
    EXPECT_THROW(VoxaRevision::Parse(std::array<std::uint8_t, 4>{0x1A, 0, 0, 0}), std::invalid_argument);
}

TEST(Revisions, AreReadFromText) {
    LogRecorder log;
    VoxaRevision revision("1.x.3.4");
    EXPECT_EQ(log.Count("ERROR RevisionString '1.x.3.4' could not be parsed"), 1);
    EXPECT_EQ(revision.MajorVersion(), 1);
    EXPECT_EQ(revision.BuildNumber(), 0);
    EXPECT_THAT([] { VoxaRevision("1.2.3"); },
                ThrowsMessage<std::invalid_argument>("RevisionString '1.2.3' does not have valid format"));
    EXPECT_THROW(VoxaRevision("1.2.3.4294967296"), std::overflow_error);
    EXPECT_EQ(VoxaRevision(" 1.+2.3 .4"), VoxaRevision(" 1.+2.3 .4"));
    EXPECT_EQ(VoxaRevision(" 1.+2.3 .4").Compare(VoxaRevisionLevel::BuildNumber, {1, 2, 3, 4}), 0);
    EXPECT_TRUE(VoxaRevision("").IsEmptyRevision());
    EXPECT_EQ(VoxaRevision("").RevisionString(), "0.0.0.0");
}

TEST(Revisions, CompareByNumberAndEqualByText) {
    VoxaRevision padded(1, 0, 0, 224), plain("1.0.0.224");
    EXPECT_EQ(padded.Compare(VoxaRevisionLevel::BuildNumber, plain), 0);
    EXPECT_NE(padded, plain);
    VoxaRevision older(1, 2, 0, 0), newer(1, 2, 99, 9999);
    EXPECT_EQ(older.Compare(VoxaRevisionLevel::Minor, newer), 0);
    EXPECT_EQ(older.CompareTo(newer), -1);
    EXPECT_EQ(VoxaRevision(1, 2, 3, 1).CompareTo({1, 2, 3, 9}), 0);
    EXPECT_FALSE(VoxaRevision(1, 2, 3, 1) >= VoxaRevision(1, 2, 3, 9));
}

TEST(DevicePorts, FollowTheHubsTypeAndFirmware) {
    struct Case {
        DeviceType type;
        VoxaRevision firmware;
        DevicePort port;
        int number;
    };
    for (auto& [type, firmware, port, number] : {
             Case{DeviceType::Hub64, {1, 0, 0, 223}, DevicePort::A, 55},
             Case{DeviceType::Hub64, {1, 0, 0, 224}, DevicePort::A, 0},
             Case{DeviceType::Hub65, {1, 0, 99, 0}, DevicePort::Virtual1, 57},
             Case{DeviceType::Hub65, {1, 1, 0, 0}, DevicePort::Virtual1, 16},
             Case{DeviceType::Hub69, {1, 0, 0, 0}, DevicePort::A, -1},
             Case{DeviceType::Hub64, {}, DevicePort::A, -1},
             Case{DeviceType::Hub32, {1, 0, 0, 0}, DevicePort::B, -1},
         }) {
        FakeVoxaDevice hub(type, firmware);
        SCOPED_TRACE(ToText(type) + " " + ToText(firmware));
        EXPECT_EQ(PortNumber(port, &hub), number);
    }
    FakeVoxaDevice hub64(DeviceType::Hub64), hub128(DeviceType::Hub128);
    EXPECT_EQ(DevicePortFromNumber(58, &hub64), DevicePort::InternalAccelerometer);
    EXPECT_EQ(DevicePortFromNumber(7, &hub128), DevicePort::Unknown);
    EXPECT_EQ(PortNumber(DevicePort::A, nullptr), -1);
    EXPECT_EQ(DevicePortByIndex(3), DevicePort::D);
    EXPECT_EQ(DevicePortByIndex(19), DevicePort::Unknown);
    EXPECT_EQ(DevicePortByIndex(-1), DevicePort::Unknown);
    EXPECT_EQ(ToText(DevicePort::Virtual1), "Virtual1");
}

TEST(DevicePorts, PairEqualMotorsOnNeighbouringPorts) {
    FakeVoxaDevice hub(DeviceType::Hub128);
    auto& first = hub.AddService(2, IOType::VQIOTypeGantrixMotorL);
    auto& second = hub.AddService(3, IOType::VQIOTypeGantrixMotorL);
    EXPECT_EQ(GetPotentialVirtualPair(&hub, second), std::pair(2, 3));
    first.info.Type = IOType::VQIOTypeGantrixMotorXL;
    EXPECT_EQ(GetPotentialVirtualPair(&hub, second), std::nullopt);
    first.info.Type = second.info.Type = IOType::VQIOTypeLight;
    EXPECT_EQ(GetPotentialVirtualPair(&hub, second), std::nullopt);
    EXPECT_TRUE(IsCapableOfVirtualPairing(&hub));
    FakeVoxaDevice hub67(DeviceType::Hub67);
    EXPECT_FALSE(IsCapableOfVirtualPairing(&hub67));
}

} // namespace
