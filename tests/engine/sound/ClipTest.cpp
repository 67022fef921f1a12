/*
 * Encodes a known sound with libsndfile and checks what the engine decodes from it. SoundFile
 * produces the bytes, which go either straight to DecodeClip or into a package held in memory,
 * from which LoadClip decodes in the background. Since the left channel carries the tone and the
 * right one is silent, length, level and order of the channels can all be checked.
 */
#include "engine/core/Guard.h"
#include "engine/services/Storage.h"
#include "engine/sound/PackagedClip.h"
#include "tests/engine/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sndfile.h>

#include <filesystem>
#include <fstream>
#include <map>

namespace Engine {
namespace {

constexpr int frequency = 44100;

// Returns a sound file with two channels. The left one begins with half a second of a tone, the rest is silent.
std::string SoundFile(int format, double seconds = 0.5) {
    const auto frames = static_cast<int>(seconds * frequency);
    // The two channels alternate, so frame i has its left sample at 2 * i and its right one behind
    // it.
    std::vector<float> samples(2 * static_cast<std::size_t>(frames));
    // Writes 22050 frames whatever the length, so callers must ask for at least half a second.
    for (std::size_t i = 0; i < frequency / 2; ++i)
        samples[2 * i] = static_cast<float>(0.5 * std::sin(double(i) * 0.05));
    TemporaryFolder folder;
    auto path = folder / "clip";
    SF_INFO info{.frames = 0, .samplerate = frequency, .channels = 2, .format = format, .sections = 0, .seekable = 0};
    auto file = sf_open(path.c_str(), SFM_WRITE, &info);
    EXPECT_NE(file, nullptr) << sf_strerror(nullptr);
    sf_writef_float(file, samples.data(), frames);
    // Closing completes the header and writes what the encoder still holds back, so the file must
    // not be read earlier.
    sf_close(file);
    std::ifstream written(path, std::ios::binary);
    std::string content(std::istreambuf_iterator<char>(written), {});
    return content;
}

TEST(Clip, IsDecodedFromFilesOfEveryKind) {
    struct Case {
        const char* name;
        int format;
        float addedSeconds; // the format may add silence to fill its last frame
    };
    for (auto [name, format, added] :
         {Case{"WAV", SF_FORMAT_WAV | SF_FORMAT_PCM_16, 0}, Case{"Ogg Vorbis", SF_FORMAT_OGG | SF_FORMAT_VORBIS, 0},
          Case{"MP3", SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, 0.06f}}) {
        SCOPED_TRACE(name);
        auto clip = DecodeClip(SoundFile(format));
        EXPECT_EQ(clip.frequency, 44100);
        EXPECT_EQ(clip.channels, 2);
        // The small constant allows for rounding. Only MP3 gets more, up to 0.06 seconds.
        EXPECT_NEAR(clip.Seconds(), 0.5f, added + 0.0001f);
        float left = 0, right = 0;
        // Even positions belong to the left channel, odd ones to the right. Swapped or mixed
        // channels would make the right one loud.
        for (std::size_t i = 0; i + 1 < clip.samples.size(); i += 2) {
            left = std::max(left, clip.samples[i]);
            right = std::max(right, clip.samples[i + 1]);
        }
        EXPECT_NEAR(left, 0.5f, 0.05f);
        EXPECT_NEAR(right, 0, 0.05f);
    }
}

// Compressed silence takes almost no space. So even a small file could fill the memory, and decoding has to stop at a
// limit.
TEST(Clip, EndsAfterSomeMinutes) {
    // Ten minutes in 16 bits and two channels are about 106 MB of samples, yet the file stays
    // below 500 KB.
    auto file = SoundFile(SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 600);
    EXPECT_LT(file.size(), 500'000u);
    // Decoding ends without an error after about 95 of the 600 seconds.
    EXPECT_NEAR(DecodeClip(file).Seconds(), 95, 1);
}

TEST(Clip, WhatIsNoSoundIsRefused) {
    auto wav = SoundFile(SF_FORMAT_WAV | SF_FORMAT_PCM_16);
    EXPECT_THROW(DecodeClip(""), std::runtime_error);
    EXPECT_THROW(DecodeClip("{\"sounds\": []}"), std::runtime_error);
    // 20 bytes end inside the description of the format, before any samples.
    EXPECT_THROW(DecodeClip(wav.substr(0, 20)), std::runtime_error);
    // A truncated file plays up to the point where it ends.
    EXPECT_NEAR(DecodeClip(wav.substr(0, wav.size() / 2)).Seconds(), 0.25f, 0.01f);
}

TEST(Clip, PackagedOnesAreDecodedMeanwhileAndShared) {
    // Keeps its files in memory. The transparent comparison lets find take a string_view without
    // building a string.
    struct Package : IPackage {
        std::map<std::string, std::string, std::less<>> files{{"tune.wav", SoundFile(SF_FORMAT_WAV | SF_FORMAT_PCM_16)},
                                                              {"broken.wav", "tune"}};
        std::optional<std::string> Read(std::string_view path) const override {
            auto found = files.find(path);
            return found == files.end() ? std::nullopt : std::optional(found->second);
        }
        std::vector<std::string> List(std::string_view) const override { return {}; }
    };
    Storage::SetCurrent({std::make_shared<Package>(), "", ""});
    std::vector<std::string> reports;
    auto listening = Messages().Connect([&](auto, auto& text, auto&) { reports.push_back(text); });

    // The broken file loads without an exception as well, because its content is only looked at
    // while decoding.
    auto tune = LoadClip("tune.wav"), broken = LoadClip("broken.wav");
    EXPECT_EQ(LoadClip("tune.wav"), tune);
    // A missing file, by contrast, is noticed at once.
    EXPECT_THROW(LoadClip("none.wav"), std::runtime_error);
    // Giving up one reference must not cancel the decoding for those who still hold the clip.
    LoadClip("tune.wav").reset();
    // Until this returns, the clips may not be decoded yet, nor the error reported.
    FinishDecoding();
    ASSERT_TRUE(tune->Get());
    EXPECT_NEAR(tune->Get()->Seconds(), 0.5f, 0.001f);
    EXPECT_FALSE(broken->Get());
    EXPECT_THAT(reports, testing::ElementsAre(testing::HasSubstr("broken.wav")));
    // The current storage is shared by the whole process, so later tests must not find this
    // package in it.
    Storage::SetCurrent({});
}

} // namespace
} // namespace Engine
