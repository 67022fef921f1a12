#include "platform/device/SoundInput.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

// With a device or without one, also when the app ends while it opens.
TEST(SoundInput, EndsAtOnce) {
    for (int milliseconds : {0, 5, 50, 500}) {
        Platform::SoundInput input;
        input.IsPresent();
        input.Start(28000);
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
        input.Take();
        if (milliseconds > 5)
            input.Stop();
    }
}

} // namespace
