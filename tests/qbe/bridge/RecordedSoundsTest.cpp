#include "BridgeTest.h"
#include "qbe/files/ProjectFolder.h"
#include "tests/qbe/panels/recorder/SteadySound.h"

using namespace Programming;

namespace {

class RecordedSounds : public BridgeTest {
protected:
    SteadySound microphone{clock};

    // It closes before anybody has pressed Stop.
    void RecordIn(const ProjectInfo& project) {
        ASSERT_TRUE(Open(project));
        bridge->AudioHandlingGateway.AudioRecorder().OpenAudioRecorder({});
        Frames(3);
        world.Find<AudioRecordingDialog>()->recordingButton->Submit();
        Frames(50);
        Close();
        EXPECT_FALSE(world.Find<AudioRecordingDialog>());
    }
    static std::vector<int> SoundsIn(const ProjectFolderPtr& folder) {
        return ProjectAudioBank(folder).GetAudioClipIds();
    }
};

TEST_F(RecordedSounds, StayWithAProjectThatClosesMeanwhile) {
    auto& projects = bridge->ProjectHandler;
    auto own = projects.CreateProject();
    RecordIn(own);
    EXPECT_EQ(SoundsIn(own.ProjectLocation), std::vector{-1});

    // Nothing but the sound is new, and it goes into a copy.
    auto sample = std::make_shared<ProjectFolder>(projects.CreateProject().ProjectLocation->DebugName(),
                                                  SaveStrategy::SaveInNewFolder);
    auto before = persistence->GetUserDefinedProjectFolders().size();
    RecordIn(*projects.GetProjectInfo(sample));
    auto folders = persistence->GetUserDefinedProjectFolders();
    EXPECT_EQ(folders.size(), before + 1);
    EXPECT_EQ(SoundsIn(sample), std::vector<int>());
    EXPECT_EQ(std::ranges::count(folders, std::vector{-1}, SoundsIn), 2);
}

} // namespace
