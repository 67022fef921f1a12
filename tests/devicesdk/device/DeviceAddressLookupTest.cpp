/*
 * Checks how a lookup hands out a few addresses to hubs, and when a hub loses its address to
 * another one. The manager is a mock in which only the search by ID really works, so the lookup
 * finds exactly the hubs that a test has put into the map. The tests change the state of these
 * hubs between requests, so an expectation depends on the requests before it.
 */
#include "devicesdk/device/DeviceAddressLookup.h"

#include "tests/devicesdk/FakeVoxaDevice.h"

#include <gmock/gmock.h>

using namespace Voxa;
using testing::ElementsAre;

namespace {

struct Manager : IVoxaDeviceManager, Engine::Trackable {
    std::map<std::string, std::shared_ptr<FakeVoxaDevice>, std::less<>> hubs;

    std::shared_ptr<IVoxaDevice> FindVoxaDevice(std::string_view id) const override {
        auto found = hubs.find(id);
        return found == hubs.end() ? nullptr : found->second;
    }

    MOCK_METHOD(void, Scan, (), (override));
    MOCK_METHOD(void, StopScanning, (), (override));
    MOCK_METHOD(Voxa::BluetoothState, BluetoothState, (), (const, override));
    MOCK_METHOD(DeviceManagerState, ScanState, (), (const, override));
    MOCK_METHOD(DeviceList, Devices, (), (const, override));
    MOCK_METHOD(DeviceList, DevicesInState, (DeviceState, bool), (const, override));
    MOCK_METHOD(DeviceList, DevicesConnected, (bool), (const, override));
    MOCK_METHOD(DeviceList, ReadyDevices, (), (const, override));
    MOCK_METHOD(void, RefreshDeviceList, (), (override));
    MOCK_METHOD(void, ConnectToDevice, (IVoxaDevice&), (override));
    MOCK_METHOD(void, DisconnectDevice, (IVoxaDevice&), (override));
    MOCK_METHOD(void, RequestDeviceToSwitchOff, (IVoxaDevice&), (override));
    MOCK_METHOD(void, RequestDeviceToDisconnect, (IVoxaDevice&), (override));
    MOCK_METHOD(void, FlashFirmware, (const std::string&, FlashCompletionAction, FirmwareImage, OnFlashCompletion),
                (override));
    MOCK_METHOD(void, StopFirmwareUpgradeProcess, (), (override));
    MOCK_METHOD(DeviceFlashState, FlashState, (), (const, override));
    MOCK_METHOD(std::shared_ptr<IFirmwareUpgradeProcess>, GetFlashProcess, (), (const, override));
    MOCK_METHOD(void, ClearPersistedModeInformationCache, (), (override));
};

class AddressTest : public testing::Test {
protected:
    testing::NiceMock<Manager> manager;
    // Declared after `manager`, because it is constructed with a reference to it. With only two
    // places, the third hub already has to compete for one.
    DeviceAddressLookup addresses{manager, 2};
    int given = 0;

    AddressTest() {
        addresses.OnNewAddress.Add([this] { ++given; });
    }
    // Makes the hub on first use, so `Hub("d").state = ...` both registers a hub and sets its
    // state.
    FakeVoxaDevice& Hub(const std::string& id) {
        auto& hub = manager.hubs[id];
        if (!hub) {
            hub = Engine::Make<FakeVoxaDevice>();
            hub->id = id;
        }
        return *hub;
    }
    std::optional<int> Address(const std::string& id) { return addresses.TryGetAddressForVoxaDevice(Hub(id)); }
};

TEST_F(AddressTest, EachHubKeepsItsPlaceUntilAnotherNeedsIt) {
    EXPECT_EQ(Address("a"), 0);
    EXPECT_EQ(Address("b"), 1);
    EXPECT_EQ(Address("a"), 0);
    // Three requests but only two events, because the second request for "a" finds the address it
    // already has.
    EXPECT_EQ(given, 2);
    EXPECT_EQ(Address("c"), std::nullopt);

    Hub("a").state = DeviceState::InterrogationFailed; // hub "a" must keep its address
    EXPECT_EQ(Address("c"), std::nullopt);
    Hub("a").state = DeviceState::DisconnectedAdvertising;
    EXPECT_EQ(Address("a"), 0);
    // An advertising hub without a connection keeps its address only until another hub asks. So
    // "c" takes 0 from "a", and "a" then finds both places taken.
    EXPECT_EQ(Address("c"), 0);
    EXPECT_EQ(Address("a"), std::nullopt);
    EXPECT_EQ(addresses.GetVoxaDeviceForAddress(0), manager.hubs["c"]);
    EXPECT_EQ(addresses.GetVoxaDeviceForAddress(-1), nullptr);
    Hub("b").state = DeviceState::DisconnectedNotAdvertising;
    Hub("d").state = DeviceState::DisconnectedNotAdvertising;
    EXPECT_EQ(Address("d"), std::nullopt);
    // Once the manager no longer finds "b", its address 1 is free again.
    manager.hubs.erase("b");
    EXPECT_EQ(Address("e"), 1);
}

TEST_F(AddressTest, APersonMayReorderThem) {
    // Values above 4 are cut to 4, so the valid addresses are 0 to 3 and the address 4 below is
    // refused.
    addresses.SetMaxAllowedDevices(7);
    EXPECT_EQ(addresses.GetMaxAllowedDevices(), 4);
    // Leaves a gap at address 1, which "d" fills later.
    addresses.SetVoxaDeviceOrder({{0, "a"}, {2, "b"}, {3, "c"}});
    EXPECT_THROW(addresses.SetVoxaDeviceOrder({{4, "a"}}), std::invalid_argument);
    EXPECT_THAT(addresses.AllKnownDeviceIds(), ElementsAre("a", "b", "c"));
    EXPECT_EQ(Address("d"), 1);
    // The unknown "x" does no harm, and removing "a" frees address 0 for "e".
    addresses.RemoveDevices(std::vector<std::string>{"a", "x"});
    EXPECT_EQ(Address("e"), 0);
    // Even for 0, one place remains. The hub at address 0 stays, and those at 1, 2 and 3 are
    // dropped.
    addresses.SetMaxAllowedDevices(0);
    EXPECT_THAT(addresses.AllKnownDeviceIds(), ElementsAre("e"));
}

} // namespace
