/*
 * Opens the hardware dialog over simulated hubs, taps its rows and checks which hubs end up
 * connected and which get an address. OpenDialog starts the hubs, then sets the interaction that
 * makes the dialog appear, and waits until scanning has filled the list. The request handed to the
 * dialog reads the fixture's fields through callbacks, so a test can change the rules while the
 * dialog is open.
 */
#include "qbe/panels/hardware/HardwareDialog.h"

#include "devicesdk/device/DeviceAddressLookup.h"
#include "engine/services/Preferences.h"
#include "qbe/hardware/DeviceConnection.h"
#include "qbe/records/FeatureManager.h"
#include "tests/engine/FixedWidthShaper.h"
#include "tests/engine/PackagedPictures.h"
#include "tests/firmware/Flashing.h"

using namespace Programming;

namespace {

class HardwareDialogTest : public Flashing {
protected:
    FixedWidthShaper shaper;
    PackagedPictures pictures;
    Engine::Preferences preferences;
    FeatureManager features;
    HardwareDialogFactory factory;
    std::optional<DeviceAddressLookup> addresses;
    // Read by the dialog through a callback whenever it asks, so a change takes effect without
    // reopening.
    bool severalHubs = true;
    int closed = 0;

    HardwareDialogTest() {
        Engine::Preferences::SetCurrent(&preferences);
        features.Initialize(nullptr);
        factory.Initialize(nullptr);
    }
    ~HardwareDialogTest() override {
        DeviceConnection::Current() = {};
        Engine::Preferences::SetCurrent(nullptr);
    }
    // The interaction refers to the fixture and its addresses, so it ends first, before the
    // factory and the hubs go.
    void TearDown() override {
        InteractionLifespan::SetInteraction(nullptr);
        factory.TearDown();
        Flashing::TearDown();
    }

    HardwareDialog& OpenDialog(std::initializer_list<const char*> ids) {
        Start(ids);
        // The lookup gets room for two addresses, which lets a third hub go without one.
        addresses.emplace(*manager, 2);
        DeviceConnection::Current().DeviceManager = *manager;
        InteractionLifespan::SetInteraction(std::make_shared<HardwareDialogLifeSpan>(
            HardwareDialog::Request{[this] { ++closed; }, [](auto& device) { return device.DeviceID() != "strange"; },
                                    [this] { return severalHubs; }, *addresses}));
        manager->StopScanning();
        // The open dialog must start scanning again by itself. It then finds the hubs within 8 seconds.
        Wait(8, [] { return false; });
        return factory.GetHardwareDialog(*manager, 18);
    }
    void Tap(HardwareDialog& dialog, std::string_view id) {
        Engine::Pointer pointer;
        for (auto row : Rows(dialog))
            if (row->Device()->DeviceID() == id)
                row->PointerClick(pointer);
    }
    static std::vector<HardwareDeviceView*> Rows(HardwareDialog& dialog) {
        return dialog.GetObject().FindAllInChildren<HardwareDeviceView>();
    }
    bool IsReady(const std::string& id) { return Device(id)->State() == DeviceState::InterrogationFinished; }
};

TEST_F(HardwareDialogTest, ConnectsWhatIsTappedAndEndsTheInteraction) {
    auto& dialog = OpenDialog({"a", "b", "strange"});
    // Three hubs are running, but the filter of the request rejects "strange", which leaves two
    // rows.
    ASSERT_EQ(Rows(dialog).size(), 2u);
    Tap(dialog, "b");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("b"); }));
    // The connected hub has moved to the top of the list.
    EXPECT_EQ(Rows(dialog).front()->Device()->DeviceID(), "b");
    // From here on only one hub may be connected: after both taps a becomes ready and b is not.
    severalHubs = false;
    Tap(dialog, "a");
    Tap(dialog, "b");
    ASSERT_TRUE(Wait(20, [&] { return IsReady("a"); }));
    EXPECT_FALSE(IsReady("b"));

    dialog.OpenHardwareDeviceInfo(Device("a"));
    EXPECT_EQ(dialog.HardwareDeviceInfo->HardwareInfoContainer->ChildCount(), 5u);
    dialog.CloseButton->Submit();
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(InteractionLifespan::CurrentInteraction());
    EXPECT_FALSE(dialog.GetObject().IsActive());
    // The dialog is inactive at once, but its rows are only expected to be gone a frame later.
    Frame();
    EXPECT_TRUE(Rows(dialog).empty());
}

TEST_F(HardwareDialogTest, RowsBeyondTheLastAddressHaveNone) {
    auto& dialog = OpenDialog({"a", "b", "c"});
    auto rows = dialog.ScrollRect->GetElements();
    ASSERT_EQ(rows.size(), 3u);
    // Puts the last row first and reports the new order as a drag would. The two addresses must
    // then belong to the rows now at places 0 and 1, in that order.
    std::ranges::reverse(rows);
    dialog.ScrollRect->OnNewElementOrder(rows);
    auto idOf = [&](std::size_t place) { return static_cast<HardwareDeviceView*>(rows[place])->Device()->DeviceID(); };
    EXPECT_THAT(addresses->AllKnownDeviceIds(), ElementsAre(idOf(0), idOf(1)));
}

} // namespace
