#include "platform/device/SoundOutput.h"
#include "engine/sound/Mixer.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Engine;

namespace {

// Closing the sound output must not block, with or without a sound device, even while the device is still being opened.
TEST(SoundOutput, EndsAtOnce) {
    auto clip = std::make_shared<Clip>(Clip{"Hum", 8000, 1, std::vector<float>(800, 0.1f)});
    for (int milliseconds : {0, 5, 50, 500}) {
        std::optional<Platform::SoundOutput> output(std::in_place);
        Mixer::Current().Play(clip, {});
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
        auto begin = std::chrono::steady_clock::now();
        output.reset();
        EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(10));
    }
}

} // namespace
