#pragma once

#include "tests/engine/Stage.h"

#include "platform/Device.h"

// Shows the objects of a test in a real window, with the real renderer and fonts. All tests share one `Device`, which
// exists until the test program ends.
class ScreenTest : public Stage {
protected:
    ScreenTest() {
        if (!device) {
            testing::AddGlobalTestEnvironment(new End);
            errors.clear(); // ignores the missing window icon, which is only installed beside the app
        }
    }
    Platform::Device& Device() { return *device; }

private:
    struct End : testing::Environment {
        End() {
            static int argumentCount = 1;
            static char name[] = "test", *arguments[] = {name, nullptr};
            device = std::make_unique<Platform::Device>(argumentCount, arguments);
        }
        void TearDown() override { device.reset(); }
    };
    inline static std::unique_ptr<Platform::Device> device;
};
