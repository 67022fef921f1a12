#include "platform/bluetooth/BluetoothRadio.h"

#include "blebridge/RadioPlugin.h"

#include <QCoreApplication>
#include <gtest/gtest.h>

// With or without an adapter, the app learns at once what there is.
TEST(BluetoothRadio, TellsWhetherThereIsAnAdapter) {
    int count = 0;
    QCoreApplication application(count, nullptr);
    Engine::ManualClock clock;
    Engine::FrameLoop loop(clock);
    Ble::RadioPlugin plugin(Platform::MakeBluetoothRadio(), loop);
    std::vector<std::string> lines;
    plugin.MessageReceived.Add([&](std::string_view line) { lines.emplace_back(line); });

    plugin.HandleMessageFromOrvix(R"(Initialize|{"GattServices":[]})");
    loop.RunFrame();
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0] != "ScanStateChanged|BluetoothUnavailable", Platform::HasBluetooth()) << lines[0];
}
