/*
 * Checks that a recorded sound written into a project folder can be read back, and what loading
 * does when its files are added to, renamed, missing or damaged. The tests share one small
 * recording and a folder below the test data. Several of them save first, then change files
 * directly and load, so the file names and the byte layout are part of what is fixed here.
 */
#include "qbe/files/ProjectFolder.h"
#include "qbe/records/SerializedAudioClip.h"
#include "tests/foundation/Folders.h"
#include "tests/foundation/LogRecorder.h"

using namespace Programming;

namespace {

// Eight silent 16-bit samples, at four samples per second.
constexpr std::string_view WaveFile("RIFF\x34\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\4\0\0\0\x8\0\0\0\2\0\x10\0data\x10\0\0\0"
                                    "\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0",
                                    60);

class RecordedSoundsTest : public FoldersTest {
protected:
    ProjectFolder folder{data / "project", SaveStrategy::NormalSave};
    // Four samples in one channel at two per second last 4 / 1 / 2 = 2 seconds, so the clip ends
    // where the samples end.
    SerializedAudioClip recording{.creationDate = "2024-05-01T13:45:07",
                                  .Samples = {0, 0.5f, -1, 0.1f},
                                  .Frequency = 2,
                                  .Channels = 1,
                                  .ClipBeginTime = 0.5f,
                                  .ClipEndTime = 2,
                                  .FilterName = {}};

    std::string Stored(const char* file) { return Data(std::string("project/") + file); }
};

TEST_F(RecordedSoundsTest, ARecordingSurvivesUnchanged) {
    SaveRecordedSound(folder, &recording, "RecordedAudio/-1");
    EXPECT_EQ(Stored("RecordedAudio/-1/audioMeta.json"), R"({
  "creationDate": "2024-05-01T13:45:07",
  "Frequency": 2,
  "Channels": 1,
  "ClipBeginTime": 0.5,
  "ClipEndTime": 2.0
})");
    // Samples are stored as raw little-endian 32-bit floats: 0.5 is 0x3f000000 and becomes 00 00
    // 00 3f. The length of 16 must be given, because the text would otherwise end at its first
    // zero byte.
    EXPECT_EQ(Stored("RecordedAudio/-1/audioSamples.bytes"),
              std::string("\0\0\0\0\0\0\0\x3f\0\0\x80\xbf\xcd\xcc\xcc\x3d", 16));
    auto read = LoadRecordedSound(folder, "RecordedAudio/-1");
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Samples, recording.Samples);
    EXPECT_EQ(ToText(*read), ToText(recording));
    EXPECT_EQ(ToText(*read), "[SerializedAudioClip]: Frequency: 2 Channels: 1 Number of Samples: 4 isWave: False "
                             "ClipBeginTime: 0.5 ClipEndTime: 2");
}

TEST_F(RecordedSoundsTest, NothingIsWrittenIntoFoldersThatAreNotSavedInPlace) {
    for (auto strategy : {SaveStrategy::NeverSave, SaveStrategy::SaveInNewFolder}) {
        ProjectFolder readOnly(data / "predefined", strategy);
        SaveRecordedSound(readOnly, &recording, "1");
    }
    SaveRecordedSound(folder, nullptr, "1");
    // The folder must be empty altogether, so neither constructing a ProjectFolder nor a refused
    // save may create a directory.
    EXPECT_TRUE(std::filesystem::is_empty(data));
}

TEST_F(RecordedSoundsTest, AnAudioFileComesBeforeTheSamples) {
    SaveRecordedSound(folder, &recording, "1");
    // This text is not valid audio, so the test also shows that an mp3 file next to the wave file
    // is not decoded. The upper-case extension below must still be recognised.
    folder.SaveBinaryData("1/voice.mp3", "not read here");
    folder.SaveBinaryData("1/voice.WAV", WaveFile);
    auto read = LoadRecordedSound(folder, "1");
    ASSERT_TRUE(read);
    EXPECT_TRUE(read->isWaveFile);
    EXPECT_EQ(read->Samples, std::vector<float>(8));
    // The rate comes from the wave header, not from the saved metadata, which says 2.
    EXPECT_EQ(read->Frequency, 4);
    EXPECT_EQ(read->ClipEndTime, 2);
}

TEST_F(RecordedSoundsTest, SamplesOfOldProjectsHaveAnotherName) {
    // An empty name puts the files straight into the project folder, which is why the rename below
    // needs no subfolder.
    SaveRecordedSound(folder, &recording, "");
    std::filesystem::rename(data / "project/audioSamples.bytes", data / "project/audioSamples.bin");
    LogRecorder log;
    auto read = LoadRecordedSound(folder, "");
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Samples, recording.Samples);
    EXPECT_EQ(log.Count("WARN Loading audio clip from old path: audioSamples.bin"), 1);
}

TEST_F(RecordedSoundsTest, WhatIsNoWholeRecordingIsNone) {
    EXPECT_FALSE(LoadRecordedSound(folder, "missing"));
    folder.EnsureFolderExists("1");
    // Four bytes make one whole sample, so it is the absent metadata that makes the result empty.
    // Below, a frequency of 0 has the same effect.
    folder.SaveBinaryData("1/audioSamples.bytes", "1234");
    EXPECT_FALSE(LoadRecordedSound(folder, "1"));
    folder.SaveText("1/audioMeta.json", R"({"Frequency": 0, "Channels": 1})");
    EXPECT_FALSE(LoadRecordedSound(folder, "1"));

    folder.SaveText("1/audioMeta.json", R"({"Frequency": 1, "Channels": 1})");
    EXPECT_TRUE(LoadRecordedSound(folder, "1"));
    // Five bytes are one float and a remainder. Damaged content throws, whereas an incomplete
    // recording gives an empty result.
    folder.SaveBinaryData("1/audioSamples.bytes", "12345");
    EXPECT_THROW(LoadRecordedSound(folder, "1"), std::runtime_error);
    folder.SaveText("1/audioMeta.json", "{");
    EXPECT_THROW(LoadRecordedSound(folder, "1"), std::runtime_error);
}

} // namespace
