#include "platform/device/SoundInput.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

// Closing the sound input must not block, with or without a sound device, even while the device is still being opened.
TEST(SoundInput, EndsAtOnce) {
    for (int milliseconds : {0, 5, 50, 500}) {
        std::optional<Platform::SoundInput> input(std::in_place);
        input->IsPresent();
        input->Start(28000);
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
        auto begin = std::chrono::steady_clock::now();
        input->Take();
        if (milliseconds > 5)
            input->Stop();
        input.reset();
        EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(10));
    }
}

} // namespace
