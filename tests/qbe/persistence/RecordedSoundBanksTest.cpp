/*
 * Checks how recordings are cropped, numbered, stored and read back. A bank keeps new recordings
 * in memory until `SaveAudioFiles` is called, so the tests open a second bank on the same folder
 * to see what reached the disk. Failed writes and damaged folders must cost no more than the
 * recording concerned.
 */
#include "ProjectTest.h"
#include "qbe/persistence/sounds/CustomAudioBank.h"

using namespace Programming;

namespace {

using Samples = std::vector<float>;

TEST(ClipUtilities, KeepWhatIsPlayedOfARecording) {
    auto stereo = std::make_shared<Engine::Clip>(Engine::Clip{"raw", 2, 2, {0, 1, 2, 3, 4, 5, 6, 7}});
    struct Case {
        float begin, end;
        Samples samples;
    };
    // Times are in seconds. At 2 frames per second with 2 channels, 0.5 to 1.5 means frames 1 and
    // 2, which are samples 2 to 5. An end beyond the clip is cut to its length, a negative begin
    // yields the whole clip, and a begin after its 2 seconds yields nothing.
    for (auto& [begin, end, samples] : std::vector<Case>{{0.5f, 1.5f, {2, 3, 4, 5}},
                                                         {0, 100, stereo->samples},
                                                         {-5, 1, stereo->samples},
                                                         {1.5f, 1e30f, {6, 7}},
                                                         {3, 4, {}}}) {
        SerializedAudioClip recording;
        recording.ClipBeginTime = begin;
        recording.ClipEndTime = end;
        auto clip = AudioUtils::CropClip(stereo, recording);
        EXPECT_EQ(clip->samples, samples) << begin << " to " << end;
        EXPECT_EQ(clip->name, "CustomSound");
        // A wave file is handed back as the very same clip, whatever its times say.
        recording.isWaveFile = true;
        EXPECT_EQ(AudioUtils::CropClip(stereo, recording), stereo);
    }
    auto mono = std::make_shared<Engine::Clip>(Engine::Clip{"", 28000, 1, Samples(28000)});
    // A recording with default times keeps a hundredth of a second: 280 of 28000 samples.
    EXPECT_EQ(AudioUtils::CropClip(mono, {})->samples.size(), 280);
    // Amplifying changes the clip in place, so it comes last: 7 becomes 14.
    AudioUtils::AmplifySound(*stereo, 2);
    EXPECT_EQ(stereo->samples.back(), 14);
}

struct RecordedSoundBanks : ProjectTest {
    Engine::ClipPtr clip = std::make_shared<Engine::Clip>(Engine::Clip{"", 4, 1, {1, 2, 3, 4}});
};

TEST_F(RecordedSoundBanks, KeepRecordingsByNumber) {
    ProjectAudioBank bank(folder);
    EXPECT_TRUE(bank.GetAudioClipIds().empty());
    bank.StoreAudioClip(-2, clip, 0.25f, 0.75f, "robot");
    // Storing no clip leaves no recording behind: -3 is missing from the numbers below.
    bank.StoreAudioClip(-3, nullptr, 0, 1, {});
    // The bank picks the number itself, here -1. Adding an info that it already holds is refused.
    bank.AddAudioClip(ProjectAudioBank::SerializeAudioClip(clip, 0, 1, {}));
    EXPECT_THROW(bank.AddAudioClip(bank.GetAudioInfo(-2)), std::invalid_argument);
    EXPECT_TRUE(Files().empty());
    bank.SaveAudioFiles();

    ProjectAudioBank again(folder);
    EXPECT_EQ(again.GetAudioClipIds(), (std::vector{-2, -1}));
    // At 4 samples per second, 0.25 to 0.75 covers the second and third sample. The raw clip keeps
    // all four.
    EXPECT_EQ(again.GetAudioClip(-2)->samples, (Samples{2, 3}));
    EXPECT_EQ(again.GetRawAudioClip(-2)->samples, clip->samples);
    EXPECT_EQ(again.GetAudioInfo(-2)->FilterName, "robot");
    EXPECT_FALSE(again.GetAudioClip(-3));
}

// A folder on an almost full disk: texts can be saved, but no sounds.
struct FullFolder final : ProjectFolder {
    using ProjectFolder::ProjectFolder;
    void SaveBinaryData(std::string_view name, std::string_view data) override {
        if (name.ends_with(".bytes"))
            throw std::runtime_error("no space left");
        ProjectFolder::SaveBinaryData(name, data);
    }
};

TEST_F(RecordedSoundBanks, KeepTheOldRecordingWhereANewOneHasNoRoom) {
    ProjectAudioBank bank(folder);
    bank.StoreAudioClip(-1, clip, 0, 1, {});
    bank.SaveAudioFiles();

    ProjectAudioBank full(std::make_shared<FullFolder>(data / "project", SaveStrategy::NormalSave));
    full.StoreAudioClip(-1, std::make_shared<Engine::Clip>(Engine::Clip{"", 4, 1, {9}}), 0, 0.25f, "robot");
    EXPECT_THROW(full.SaveAudioFiles(), std::runtime_error);
    ProjectAudioBank again(folder);
    EXPECT_EQ(again.GetAudioClip(-1)->samples, clip->samples);
    // The new metadata names a filter, so this also shows that it did not replace the old metadata
    // when the samples failed.
    EXPECT_FALSE(again.GetAudioInfo(-1)->FilterName);
}

TEST_F(RecordedSoundBanks, DoWithoutWhatIsDamaged) {
    ProjectAudioBank bank(folder);
    bank.StoreAudioClip(-1, clip, 0, 1, {});
    bank.StoreAudioClip(-2, clip, 0, 1, {});
    bank.SaveAudioFiles();
    folder->SaveText("RecordedAudio/-1/audioMeta.json", "{");
    // Not a number, a leading zero, too large for a 32-bit number, and a proper number whose
    // folder is empty.
    for (auto name : {"x", "01", "99999999999", "-4"})
        folder->EnsureFolderExists(std::string("RecordedAudio/") + name);

    ProjectAudioBank again(folder);
    // The broken recording is still listed, since its metadata only matters once the clip is asked
    // for. That request fails and takes -1 off the list.
    EXPECT_EQ(again.GetAudioClipIds(), (std::vector{-2, -1}));
    EXPECT_FALSE(again.GetAudioClip(-1));
    EXPECT_TRUE(again.GetAudioClip(-2));
    EXPECT_EQ(again.GetAudioClipIds(), std::vector{-2});
    EXPECT_EQ(log.Count("ERROR Invalid folder name on audio folder: x"), 1);
}

} // namespace
